#pragma once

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

}  // namespace Quillory
