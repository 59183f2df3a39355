#pragma once

#include "protocol/messages/Forward.h"

namespace Quillory {

class AnyMessage;
struct MessageType;

/// Handles one type of message during a battle. A new instance is created for each battle. Derive from `NotifyEvent`,
/// not directly from this class.
class INotifyEvent {
public:
    virtual ~INotifyEvent() = default;

    virtual int32_t MsgID() const = 0;
    virtual const MessageType& MsgType() const = 0;
    virtual void MsgHandle(PbProtocol::EServiceType service, const AnyMessage& message) = 0;
};

}  // namespace Quillory
