#pragma once

#include "core/managers/Singleton.h"
#include "net/MessageHandlers.h"

namespace Quillory {

/// Connects the client to a battle server in the same process. Messages are delivered by direct calls: when the
/// client's send returns, the server's answers have already been handled.
class GServerNetManager : public Singleton<GServerNetManager> {
public:
    /// Whether messages are delivered. Set by `TurnServer`.
    bool isActive = false;

    /// Adds a handler for messages that the client sends to this server.
    template <class Message>
    void Register(int tMsgID, const MessageHandler<Message>& handler) {
        mCallBackList_Server.Register(tMsgID, handler);
    }
    void RegisterMsg_Server(int tMsgID, const MsgCallBack& tCallBack, const MessageType& tType);
    void UnRegisterMsg_Server(int tMsgID);

    /// Passes a message to the server. Returns false if the server doesn't handle it.
    bool SendMessageToServer(int tMsgID, const AnyMessage& message, PbProtocol::EServiceType service);
    /// Decodes a message that scripts have encoded. Null if `body` is empty or malformed, or if the server has no
    /// handler for the message.
    AnyMessage Serliaze(int tMsgID, std::string_view body) const;
    /// Passes a message to the client's handler for this ID or, if there is none, to the scripts.
    void SendMessageToClient(int tMsgID, AnyMessage message, PbProtocol::EServiceType service);

    void ConnectServer(PbProtocol::EServiceType service);
    void DisConnectService(PbProtocol::EServiceType service);

private:
    MessageHandlers mCallBackList_Server;
};

}  // namespace Quillory
