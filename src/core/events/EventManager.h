#pragma once

#include "core/events/EasyEventListener.h"
#include "core/managers/IManager.h"

namespace Quillory {

/// The event bus of the whole game: `Dispatch` calls every handler of the event at once. Registering keeps nobody
/// alive.
class EventManager final : public EventDispatcher, public IManager {
public:
    bool Init() override;
    void Terminate() override;

    /// Adds a handler. With an owner, the registration also ends when that goes.
    void AddListen(int32_t evtName, const EventDelegate& cb, const Tracked* refObj = nullptr);
    void RemoveListen(int32_t evtName, const EventDelegate& cb);
    void RemoveListen(int32_t evtName);

    using EventDispatcher::Dispatch;
    /// Calls the handlers of an event, and takes the parameters back from the caller: they are gone after the call.
    void Dispatch(int32_t evtName, EvtParam* evtParam = nullptr);

    /// An empty record for parameters, the caller's until it is dispatched or given back.
    static EvtParam* GetEventParam();
    /// Gives a record of parameters back; false, and nothing happens, for one that was given back already.
    static bool PushEventParam(EvtParam* param);
    static Event* GetEvent();
    static bool PushEvent(Event* evt);

private:
    std::shared_ptr<EasyEventListener> _listener;
};

}  // namespace Quillory
