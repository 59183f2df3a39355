#include "platform/channel/AdsService.h"

#include "core/managers/Manager.h"
#include "core/tasks/CoroutineManager.h"

namespace Quillory {

namespace {

Routine RaiseNextFrame(Ref<AdsService> service, AdNews news) {
    co_await NextFrame{};
    if (service) service->Raise(news);
}

}  // namespace

void AdsService::Raise(const AdNews& news) {
    mListeners.Walk(Additions::Wait, [&](const Delegate<void(const AdNews&)>& listener) { listener(news); });
}

void AdsService::FailLater(AdEvent event) {
    const AdNews news{.event = event, .code = kNoAd, .description = "No ads to show"};
    if (auto* routines = Manager::Get<CoroutineManager>()) routines->StartCoroutine(RaiseNextFrame(this, news));
}

}  // namespace Quillory
