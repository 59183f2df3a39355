/*
 * Turns leaving a battle into messages to the server; the ping is left to a function that scripts
 * have registered.
 */
#include "ui/hud/BattleExit.h"

#include "net/Requests.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Common.h"
#include "ui/hud/IngameWindowSerializer.h"
#include "ui/hud/device/FrameReport.h"

namespace Quillory {

void SendExitRoom() {
    Send(PbProtocol::C2BattleExitRoomReq());
}

void SendQuitGame() {
    // `EmptyMsg` has no content, so the explicit ID alone tells the server what is meant.
    Send(PbProtocol::EmptyMsg(), PbProtocol::MSGID_C2BATTLE_QUITGAME);
}

void ReportFrameRateAndPing(int64_t room, bool withLevel) {
    SendFpsToServer(room, withLevel);
    const ScriptFunction sendPing = Runtime::State<IngameWindowSerializer::Scripts>().m_SnedPingToServer;
    sendPing();
}

}  // namespace Quillory
