#pragma once

#include <unordered_map>

#include "engine/base/Delegate.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

class AnyMessage;
struct MessageType;

/// Receives the service that sent the message, and the message itself, which is null if the frame has no body. The
/// message is only valid during the call.
using MsgCallBack = Delegate<void(PbProtocol::EServiceType, const AnyMessage&)>;

/// Handler for one type of message. Receives the service that sent the message, and the message itself, which is null
/// if the frame has no body. The message is only valid during the call.
template <class Message>
using MessageHandler = OwnedDelegate<void(PbProtocol::EServiceType, const Message*)>;

struct MsgCallBackInfo {
    MsgCallBack mCallBack;
    const MessageType* mMsgType = nullptr;
    /// Returns whether the owner of the handler still exists. Only set if `mCallBack` wraps another handler.
    Delegate<bool()> mIsHandlerAlive;

    bool IsExpired() const { return (mCallBack && !mCallBack.Alive()) || !mIsHandlerAlive.CallOr(true); }
};

/// Stores one handler per message ID. Ignores handlers whose owner has been destroyed.
class MessageHandlers {
public:
    /// Adds a handler. If the ID already has one, logs an error and keeps the old one.
    void Add(int tMsgId, const MsgCallBack& tCallBack, const MessageType& tType) { Add(tMsgId, {tCallBack, &tType}); }
    template <class Message>
    void Register(int tMsgId, const MessageHandler<Message>& handler) {
        const auto call = [handler](PbProtocol::EServiceType service, const auto& message) {
            handler(service, message.template As<Message>());
        };
        Add(tMsgId, {call, &Message::Schema, [handler] { return handler.Alive(); }});
    }
    void Remove(int tMsgId) { mCallBackList.erase(tMsgId); }

    /// Returns the type of messages with this ID. Null if there is no handler.
    const MessageType* TypeOf(int tMsgId) const;
    /// Calls the handler for an ID, and logs any exception that it throws. Returns false if there is no handler.
    bool Call(int tMsgId, PbProtocol::EServiceType service, const AnyMessage& message) const;

private:
    void Add(int tMsgId, const MsgCallBackInfo& info);
    const MsgCallBackInfo* Find(int tMsgId) const;

    std::unordered_map<int, MsgCallBackInfo> mCallBackList;
};

}  // namespace Quillory
