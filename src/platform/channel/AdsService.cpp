/*
 * Delivers ad events to the subscribed listeners, and lets a request without an ad fail one frame
 * later through a coroutine.
 */
#include "platform/channel/AdsService.h"

#include "core/managers/Manager.h"
#include "core/tasks/CoroutineManager.h"

namespace Quillory {

namespace {

// The notification is taken by value because the coroutine outlives the caller's local variable.
Routine RaiseNextFrame(Ref<AdsService> service, AdNotification notification) {
    co_await NextFrame{};
    if (service) service->Raise(notification);
}

}  // namespace

void AdsService::Raise(const AdNotification& notification) {
    mListeners.ForEach([&](const Delegate<void(const AdNotification&)>& listener) { listener(notification); });
}

void AdsService::FailLater(AdEvent event) {
    const AdNotification notification{.event = event, .code = kNoAd, .description = "No ads to show"};
    if (auto* routines = Manager::Get<CoroutineManager>()) routines->StartCoroutine(RaiseNextFrame(this, notification));
}

}  // namespace Quillory
