#pragma once

#include "core/managers/Singleton.h"
#include "net/MessageHandlers.h"

namespace Quillory {

/// The road to a battle server inside the process. Every delivery is a direct call: the handlers of its answers run
/// before the client's send returns.
class GServerNetManager : public Singleton<GServerNetManager> {
public:
    /// Whether the road is open: else nothing is taken and nothing delivered. See `TurnServer`.
    bool isActive = false;

    /// Adds a handler of the server, as `NetManager` does for the client.
    template <class Message>
    void Register(int tMsgID, const MessageHandler<Message>& handler) {
        mCallBackList_Server.Register(tMsgID, handler);
    }
    void RegisterMsg_Server(int tMsgID, const MsgCallBack& tCallBack, const MessageType& tType);
    void UnRegisterMsg_Server(int tMsgID);

    /// Hands a message to the server; false when the server has no handler for it.
    bool SendMessageToServer(int tMsgID, const AnyMessage& message, PbProtocol::EServiceType service);
    /// The message that scripts encoded, as the server's handler wants it.
    AnyMessage Serliaze(int tMsgID, std::string_view body) const;
    /// Hands a message to the client's handler for the id, or to the scripts.
    void SendMessageToClient(int tMsgID, AnyMessage message, PbProtocol::EServiceType service);

    void ConnectServer(PbProtocol::EServiceType service);
    void DisConnectService(PbProtocol::EServiceType service);

private:
    MessageHandlers mCallBackList_Server;
};

}  // namespace Quillory
