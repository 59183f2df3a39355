/*
 * Carries messages between the client and a battle server in one process. Those from the client go
 * to the handlers in `mCallBackList_Server`, and answers go straight to NetManager's Deliver. Both
 * directions stop while `isActive` is false.
 */
#include "net/GServerNetManager.h"

#include "net/MessagePacker.h"
#include "net/NetManager.h"
#include "protocol/pool/ProtoFactory.h"

namespace Quillory {

using namespace PbProtocol;

void GServerNetManager::RegisterMsg_Server(int tMsgID, const MsgCallBack& tCallBack, const MessageType& tType) {
    mCallBackList_Server.Add(tMsgID, tCallBack, tType);
}

void GServerNetManager::UnRegisterMsg_Server(int tMsgID) {
    mCallBackList_Server.Remove(tMsgID);
}

bool GServerNetManager::SendMessageToServer(int tMsgID, const AnyMessage& message, EServiceType service) {
    if (!isActive) return false;
    // Pings to other services still have to go over the network.
    if (tMsgID == MsgId_Ping && service != BattleService) return false;
    return mCallBackList_Server.Call(tMsgID, service, message);
}

AnyMessage GServerNetManager::Serliaze(int tMsgID, std::string_view body) const {
    const MessageType* type = mCallBackList_Server.TypeOf(tMsgID);
    // The type comes from the registered handler, so without one there is nothing to decode the
    // bytes with.
    return type && !body.empty() ? MessagePacker::UnpackMessage(body, *type) : AnyMessage();
}

void GServerNetManager::SendMessageToClient(int tMsgID, AnyMessage message, EServiceType service) {
    if (isActive) NetManager::Instance().Deliver(tMsgID, message, service);
}

void GServerNetManager::ConnectServer(EServiceType service) {
    // Unlike SendMessageToClient, this doesn't check `isActive`, so the connection notice is
    // delivered even while messages are turned off.
    NetManager::Instance().Deliver(MsgId_Connect, {}, service);
}

void GServerNetManager::DisConnectService(EServiceType service) {
    NetManager::Instance().Deliver(MsgId_DisConnect, {}, service);
}

}  // namespace Quillory
