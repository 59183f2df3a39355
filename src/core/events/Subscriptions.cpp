/*
 * Records each handler together with its bus, so that `Clear` can later remove it from the same
 * one.
 */
#include "core/events/Subscriptions.h"

#include "core/events/RaiseEvent.h"
#include "engine/base/Runtime.h"

namespace Quillory {

void Subscriptions::Add(const Entry& entry) {
    if (std::ranges::find(mEntries, entry) != mEntries.end()) return;
    mEntries.push_back(entry);
    if (entry.isMassEvent) return MassEventManager::GetInstance().Subscribe(EventDefine(entry.event), entry.handler);
    if (auto* events = Manager::Get<EventManager>()) events->AddListen(entry.event, entry.handler);
}

void Subscriptions::Clear() {
    // The entries are moved out first, so `mEntries` is already empty while handlers are removed,
    // and a nested `Clear` finds nothing to remove twice.
    for (const Entry& entry : std::exchange(mEntries, {})) {
        if (!entry.isMassEvent) {
            if (auto* events = Manager::Get<EventManager>()) events->RemoveListen(entry.event, entry.handler);
        } else if (Runtime::Has<MassEventManager>()) {
            MassEventManager::GetInstance().Unsubscribe(EventDefine(entry.event), entry.handler);
        }
    }
}

}  // namespace Quillory
