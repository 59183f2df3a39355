#pragma once

#include <span>
#include <vector>

#include "battle/INotifyEvent.h"
#include "ecs/framework/Factory.h"

namespace Quillory {

/// A part of `FightGame` that is only active during a battle. `Init` is called at the start of the battle, `Terminate`
/// at its end.
class IGameCoreModule {
public:
    virtual ~IGameCoreModule() = default;
    virtual bool Init() = 0;
    virtual void Terminate() = 0;
};

/// Registers message handlers with the network.
class NetNotifyHandle {
public:
    /// Returns the handler of the class `Event`, or null if this module has none.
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
    /// Unregisters and releases the handlers.
    void UnRegistNetEvent();

private:
    /// `NetManager` also holds references to the handlers. So a handler that ends the battle isn't destroyed while it
    /// is still running.
    std::vector<std::shared_ptr<INotifyEvent>> mNotifyEvents;
};

/// Registers handlers for a fixed list of battle messages.
class NotifyModule : public IGameCoreModule, public NetNotifyHandle {
public:
    bool Init() override;
    void Terminate() override { UnRegistNetEvent(); }

protected:
    /// `events` lists the handler classes. Throws `Error` if one of them lacks its `REGISTER_NOTIFY_EVENT`.
    NotifyModule(const char* name, std::vector<ListedClass<INotifyEvent>> events);

private:
    std::vector<ListedClass<INotifyEvent>> mEvents;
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

/// Handles the messages about the match as a whole, such as scores, rounds and timers.
class SceneInfoModule final : public NotifyModule {
public:
    SceneInfoModule();
};

}  // namespace Quillory
