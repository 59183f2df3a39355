#include "net/NetFunctions.h"

#include "core/lua/binding/ScriptExport.h"
#include "net/GServerNetManager.h"
#include "net/Requests.h"
#include "protocol/messages/Battle.h"

namespace Quillory {

using namespace PbProtocol;

void ConnectServer(int serviceType, const std::string& url, int port, int protoType) {
    NetManager::Instance().ConnectServer(EServiceType(serviceType), url, port, protoType);
}

void DisConnect(int tServiceType) {
    NetManager::Instance().DisConnectService(EServiceType(tServiceType));
}

void SendData(int msgId, std::string_view data, int serverType) {
    NetManager::Instance().SendData(msgId, data, EServiceType(serverType));
}

void SendEnterSceneReq(int64_t roomID) {
    Send(C2BattleEnterRoomReq{.sceneId = roomID});
}

void TurnServer(bool isGameServer) {
    NetManager::Instance().TurnGameServer = isGameServer;
    GServerNetManager::Instance().isActive = isGameServer;
}

SCRIPT_TABLE(Util) {
    exports.Function<&ConnectServer>();
    exports.Function<&DisConnect>();
    exports.Function<&SendData>();
    exports.Function<&SendEnterSceneReq>();
    exports.Function<&TurnServer>();
}

}  // namespace Quillory
