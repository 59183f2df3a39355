#pragma once

#include "engine/base/Delegate.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

class AnyMessage;
struct MessageType;

/// The service that the message came from, and the message: none when the frame had no body. It is lent for the call.
using MsgCallBack = Delegate<void(PbProtocol::EServiceType, const AnyMessage&)>;

struct MsgCallBackInfo {
    MsgCallBack mCallBack;
    const MessageType* mMsgType = nullptr;
};

/// One handler for each message id.
class MessageHandlers {
public:
    /// An id that has a handler keeps it, with an error line.
    void Add(int tMsgId, const MsgCallBack& tCallBack, const MessageType& tType);
    void Remove(int tMsgId) { mCallBackList.erase(tMsgId); }

    /// What the id's messages are read as; none without a handler.
    const MessageType* TypeOf(int tMsgId) const;
    /// False when nobody was there to be called. An error of the handler is logged.
    bool Call(int tMsgId, PbProtocol::EServiceType service, const AnyMessage& message) const;

private:
    std::unordered_map<int, MsgCallBackInfo> mCallBackList;
};

}  // namespace Quillory
