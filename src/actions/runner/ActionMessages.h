#pragma once

#include "actions/runner/ActionCommandV2.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"
#include "protocol/pool/ProtoFactory.h"

namespace Quillory {

class GameEntity;

/// How actions are told to the battle service.
namespace ActionMessages {

/// A request for a plain action of the actor, stamped now, with data that is still empty and the mask 0.
Lent<PbProtocol::C2BattleActionReq> NewRequest(int32_t actionId, const GameEntity& actor);

/// The value in hundredths, cut off toward zero. An infinite one becomes the smallest number, as the peers have it.
int32_t Hundredths(float value);
PbProtocol::svector3 PackPosition(const Vector3& position);
/// A direction, each component plus 1, in hundredths: cut off, or rounded with halves to even for the trigger node.
PbProtocol::svector3 PackDirection(const Vector3& direction);
PbProtocol::svector3 PackRoundedDirection(const Vector3& direction);

/// The two requests of scene items: to pick up an item, and to summon at a place with these Euler angles.
void SendPickUp(int32_t actionId, const GameEntity& picker, const GameEntity& item);
void SendSummon(int32_t actionId, const GameEntity& actor, const Vector3& position, const Vector3& angles);

/// Leaves a node's kind and force for the next request of a trigger node that carries no targets, whoever's it is.
/// Nothing for an actor that this client does not drive.
void LeaveMovementHint(const GameEntity& actor, PbProtocol::EActionNodeType kind, float value);

}  // namespace ActionMessages

}  // namespace Quillory
