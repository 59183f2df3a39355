#pragma once

#include "battle/server/WorldModule.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/Forward.h"
#include "protocol/pool/ProtoFactory.h"

/// What the local server's handlers share. Whatever sends runs the client's handlers before it returns.
namespace Quillory::LocalServer::GameServerUtil {

/// The server's world. Throws `Error` without a launched `GameServer`.
WorldModule& World();

/// These two give new numbers, from 2 on; no id is the local player's.
int32_t GetIndex();
int64_t GetId();
void SetLocalPlayerId(int64_t id);
void ResetGameServerUtil();

struct NewActor {
    int32_t itemId = 0;
    /// The skin of the actor's weapon; 0 for the default of his row.
    int32_t weaponSkinId = 0;
    int32_t index = 0;
    int64_t id = 0;
    int32_t camp = 0;
};
/// Makes an actor at the born point, run by the local player's client. None, with an error line, when a row is missing.
ServerEntity* CreateActor(const NewActor& wanted);
void SearlizeActorInfo(const ServerEntity& actor, PbProtocol::ActorInfo& info);

void Send(int32_t messageId, AnyMessage message, PbProtocol::EServiceType service = PbProtocol::BattleService);
/// Sends the actor's whole record. With parse flags, the client applies only those sections.
void SendActor(const ServerEntity& actor, int32_t parseType = 0);
/// Sends the camps' scores.
void SearilizeCampInfo();
/// Sends the closing count-down, each time that the actor's score meets the mode's threshold.
void CheckGameFinish(const ServerEntity& source);

/// Summons and picks up as the action's tree says. The tree is only read.
void OnAction(const PbProtocol::C2BattleActionReq& request);
/// Resolves each record from the attacker's own properties, and echoes them.
void OnDamage(const PbProtocol::C2BDamageInfoReq& request);

}  // namespace Quillory::LocalServer::GameServerUtil
