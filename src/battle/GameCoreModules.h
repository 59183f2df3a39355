#pragma once

#include <span>
#include <vector>

#include "battle/INotifyEvent.h"
#include "ecs/framework/Factory.h"

namespace Quillory {

/// A part of the battle owner that lives from the start of a battle to its end.
class IGameCoreModule {
public:
    virtual ~IGameCoreModule() = default;
    virtual bool Init() = 0;
    virtual void Terminate() = 0;
};

/// Registers message handlers with the network.
class NetNotifyHandle {
public:
    /// The first handler of that class, while they are registered.
    template <class Event>
    Event* GetNotifyEvent() const {
        for (const auto& event : mNotifyEvents) {
            if (auto* found = dynamic_cast<Event*>(event.get())) return found;
        }
        return nullptr;
    }

protected:
    void RegistNotifyEvent(std::shared_ptr<INotifyEvent> event) { mNotifyEvents.push_back(std::move(event)); }
    void RegistNetEvent();
    /// Takes the handlers off the network, and drops them.
    void UnRegistNetEvent();

private:
    /// The handlers, shared with the network: one of them may end the battle and so itself.
    std::vector<std::shared_ptr<INotifyEvent>> mNotifyEvents;
};

/// Handles a closed list of battle messages.
class NotifyModule : public IGameCoreModule, public NetNotifyHandle {
public:
    bool Init() override;
    void Terminate() override { UnRegistNetEvent(); }

protected:
    /// Throws `Error` for a handler without a class.
    NotifyModule(const char* name, std::vector<ListedKind<INotifyEvent>> events);

private:
    std::vector<ListedKind<INotifyEvent>> mEvents;
};

/// Handles the messages about actions of other actors.
class ActionInfoModule final : public NotifyModule {
public:
    ActionInfoModule();
};

/// Handles the messages about actors, damage, drops and movement.
class CharactorModule final : public NotifyModule {
public:
    CharactorModule();
};

/// Handles the messages about scores, rounds, timers, and what else concerns the match as a whole.
class SceneInfoModule final : public NotifyModule {
public:
    SceneInfoModule();
};

}  // namespace Quillory
