#pragma once

#include <unordered_map>

#include "engine/base/Delegate.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

class AnyMessage;
struct MessageType;

/// Gets the service that a message came from, and the message: none for a frame without body. It is lent for the call.
using MsgCallBack = Delegate<void(PbProtocol::EServiceType, const AnyMessage&)>;

/// Gets the service and the message, as `MsgCallBack` does, for one class of message.
template <class Message>
using MessageHandler = OwnedDelegate<void(PbProtocol::EServiceType, const Message*)>;

struct MsgCallBackInfo {
    MsgCallBack mCallBack;
    const MessageType* mMsgType = nullptr;
    /// Whether the real handler lives; set where the callback only leads to one.
    Delegate<bool()> mHandlerLives;

    bool Gone() const { return (mCallBack && !mCallBack.Alive()) || !mHandlerLives.Ask(true); }
};

/// One handler for each message id. One whose owner is gone counts as none.
class MessageHandlers {
public:
    /// Adds a handler. An id that has one already keeps it, with an error line.
    void Add(int tMsgId, const MsgCallBack& tCallBack, const MessageType& tType) { Add(tMsgId, {tCallBack, &tType}); }
    template <class Message>
    void Register(int tMsgId, const MessageHandler<Message>& handler) {
        const auto call = [handler](PbProtocol::EServiceType service, const auto& message) {
            handler(service, message.template As<Message>());
        };
        Add(tMsgId, {call, &Message::Schema, [handler] { return handler.Alive(); }});
    }
    void Remove(int tMsgId) { mCallBackList.erase(tMsgId); }

    /// The type that the id's messages are read as; none without a handler.
    const MessageType* TypeOf(int tMsgId) const;
    /// Calls the handler of an id; false when nobody was there to be called. An error of the handler is logged.
    bool Call(int tMsgId, PbProtocol::EServiceType service, const AnyMessage& message) const;

private:
    void Add(int tMsgId, const MsgCallBackInfo& info);
    const MsgCallBackInfo* Find(int tMsgId) const;

    std::unordered_map<int, MsgCallBackInfo> mCallBackList;
};

}  // namespace Quillory
