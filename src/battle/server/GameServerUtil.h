#pragma once

#include "battle/server/WorldModule.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/Forward.h"
#include "protocol/pool/ProtoFactory.h"

/// Helpers for the local server's message handlers. Sending a message runs the client's handlers immediately.
namespace Quillory::LocalServer::GameServerUtil {

/// Returns the server's world. Throws `Error` if there is no running `GameServer`.
WorldModule& World();

/// Returns a new entity index, starting with 2.
int32_t GetIndex();
/// Returns a new ID for an actor, starting with 2. Skips the ID of the local player.
int64_t GetId();
void SetLocalPlayerId(int64_t id);
void ResetGameServerUtil();

struct NewActor {
    int32_t itemId = 0;
    /// Skin of the actor's weapon. If it is 0, the actor has its default weapon from the table ActorInfos.
    int32_t weaponSkinId = 0;
    int32_t index = 0;
    int64_t id = 0;
    int32_t camp = 0;
};
/// Creates an actor at the spawn point, controlled by the local player's client. If the tables don't contain the actor
/// or the spawn point, logs an error and returns null.
ServerEntity* CreateActor(const NewActor& newActor);
void SearlizeActorInfo(const ServerEntity& actor, PbProtocol::ActorInfo& info);

void Send(int32_t messageId, AnyMessage message, PbProtocol::EServiceType service = PbProtocol::BattleService);
/// Sends the actor's whole record. `parseType` selects the sections that the client applies; 0 selects all of them.
void SendActor(const ServerEntity& actor, int32_t parseType = 0);
/// Sends the scores of all camps.
void SearilizeCampInfo();
/// If the actor's score has reached the mode's threshold, tells the client to start the final countdown. Every further
/// call sends this message again.
void CheckGameFinish(const ServerEntity& source);

/// Summons an actor if the action contains a `SummonNode`, and picks up an item if it contains a `PickUpNode`. Ignores
/// the rest of the action.
void OnAction(const PbProtocol::C2BattleActionReq& request);
/// Applies each hit, with the damage from the attacker's own properties, and sends the results to the client.
void OnDamage(const PbProtocol::C2BDamageInfoReq& request);

}  // namespace Quillory::LocalServer::GameServerUtil
