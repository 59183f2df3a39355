#pragma once

#include <memory>

#include "protocol/messages/Forward.h"

namespace Quillory {

class AnyMessage;
struct MessageType;

/// Handles one kind of message while a battle runs. Each battle has its own; `NotifyEvent` is the base to take.
class INotifyEvent {
public:
    virtual ~INotifyEvent() = default;

    virtual int32_t MsgID() const = 0;
    virtual const MessageType& MsgType() const = 0;
    virtual void MsgHandle(PbProtocol::EServiceType service, const AnyMessage& message) = 0;
};

using NotifyEventFactory = std::unique_ptr<INotifyEvent> (*)();

/// Made by the class's own file; empty as long as nobody has written that class.
template <class Event>
inline NotifyEventFactory NotifyEventMaker = nullptr;

}  // namespace Quillory
