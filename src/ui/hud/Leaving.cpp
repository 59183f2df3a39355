#include "ui/hud/Leaving.h"

#include "net/NetManager.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Common.h"
#include "protocol/messages/Enums.h"
#include "protocol/pool/ProtoFactory.h"
#include "ui/hud/IngameWindowSerializer.h"
#include "ui/hud/device/FrameReport.h"

namespace Quillory {

void SendExitRoom() {
    NetManager::Instance().SendMessage(PbProtocol::MSGID_C2BATTLE_EXIT_ROOM_REQ,
                                       ProtoFactory::Get<PbProtocol::C2BattleExitRoomReq>(), PbProtocol::BattleService);
}

void SendQuitGame() {
    NetManager::Instance().SendMessage(PbProtocol::MSGID_C2BATTLE_QUITGAME, ProtoFactory::Get<PbProtocol::EmptyMsg>(),
                                       PbProtocol::BattleService);
}

void ReportFight(int64_t room, bool withLevel) {
    SendFpsToServer(room, withLevel);
    const ScriptFunction sendPing = Runtime::State<IngameWindowSerializer::Scripts>().m_SnedPingToServer;
    sendPing();
}

}  // namespace Quillory
