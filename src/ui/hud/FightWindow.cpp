/*
 * Finds the room of the current battle, asks the server to leave it, and reports the frame rate
 * natively but the ping through a script function.
 */
#include "ui/hud/FightWindow.h"

#include "battle/GameCoreUtil.h"
#include "battle/match/SceneInfoComponent.h"
#include "net/NetManager.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"
#include "protocol/pool/ProtoFactory.h"
#include "ui/hud/IngameWindowSerializer.h"
#include "ui/hud/device/FrameReport.h"

namespace Quillory {

int64_t RoomOfFight() {
    const SceneInfoComponent* scene = GameCoreUtil::GetSceneInfo();
    // Without a scene, callers get 0, which `FightWindow` also holds before the fight starts.
    return scene ? scene->roomID : 0;
}

void SendExitRoom() {
    NetManager::Instance().SendMessage(PbProtocol::MSGID_C2BATTLE_EXIT_ROOM_REQ,
                                       ProtoFactory::Get<PbProtocol::C2BattleExitRoomReq>(), PbProtocol::BattleService);
}

void ReportFight(int64_t room, bool withLevel) {
    SendFpsToServer(room, withLevel);
    // Calls a copy, so a script that replaces the stored function meanwhile doesn't affect this
    // call.
    const ScriptFunction sendPing = Runtime::State<IngameWindowSerializer::Scripts>().m_SnedPingToServer;
    sendPing();
}

}  // namespace Quillory
