#pragma once

#include "core/events/EasyEventListener.h"
#include "core/managers/IManager.h"

namespace Quillory {

/// The game's event bus. `Dispatch` immediately calls all handlers of an event. Adding a handler doesn't keep its
/// target alive.
class EventManager final : public EventDispatcher, public IManager {
public:
    bool Init() override;
    void Terminate() override;

    /// Adds a handler. It is removed when its target or `refObj` is destroyed.
    void AddListen(int32_t evtName, const EventDelegate& cb, const Tracked* refObj = nullptr);
    void RemoveListen(int32_t evtName, const EventDelegate& cb);
    void RemoveListen(int32_t evtName);

    using EventDispatcher::Dispatch;
    /// Calls the handlers of an event. Takes ownership of the parameters: don't use them after the call.
    void Dispatch(int32_t evtName, EvtParam* evtParam = nullptr);

    /// Returns empty parameters. They belong to the caller until passed to `Dispatch` or `PushEventParam`.
    static EvtParam* GetEventParam();
    /// Returns parameters to the pool. Does nothing and returns false if they were already returned.
    static bool PushEventParam(EvtParam* param);
    static Event* GetEvent();
    static bool PushEvent(Event* evt);

private:
    std::shared_ptr<EasyEventListener> _listener;
};

}  // namespace Quillory
