#pragma once

#include "core/events/Event.h"
#include "engine/base/StableList.h"

namespace Quillory {

class IEventListener {
public:
    virtual ~IEventListener() = default;
    virtual void HandleEvent(const Event& evt) = 0;
};

class IEventDispatcher {
public:
    virtual ~IEventDispatcher() = default;
    virtual void AttachListener(std::shared_ptr<IEventListener> l) = 0;
    virtual void DettachListener(const std::shared_ptr<IEventListener>& l) = 0;
    virtual void Dispatch(const Event& evt) = 0;
};

/// Passes each event to all listeners, in the order in which they were attached. Listeners that are attached during a
/// dispatch receive the event too.
class EventDispatcher : public IEventDispatcher {
public:
    void AttachListener(std::shared_ptr<IEventListener> l) override;
    void DettachListener(const std::shared_ptr<IEventListener>& l) override;
    void Dispatch(const Event& evt) override;
    bool IsExist(const std::shared_ptr<IEventListener>& l) const;
    void Clear();

private:
    StableList<std::shared_ptr<IEventListener>> _listeners;
};

}  // namespace Quillory
