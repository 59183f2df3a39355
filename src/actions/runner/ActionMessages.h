#pragma once

#include "actions/runner/ActionCommandV2.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"
#include "protocol/pool/ProtoFactory.h"

namespace Quillory {

class GameEntity;

/// Sends actions to the battle server.
namespace ActionMessages {

/// Returns a request for an action that isn't a skill. It contains the current time, but no position, targets or other
/// data.
PooledMessage<PbProtocol::C2BattleActionReq> NewRequest(int32_t actionId, const GameEntity& actor);

/// Converts a value to hundredths, truncated towards zero. Infinity becomes the minimum `int32_t`, as in other clients
/// and the server.
int32_t Hundredths(float value);
PbProtocol::svector3 PackPosition(const Vector3& position);
/// Adds 1 to each component of a direction, and converts the result to hundredths, truncated towards zero.
PbProtocol::svector3 PackDirection(const Vector3& direction);
/// Adds 1 to each component of a direction, and converts the result to hundredths, rounding half to even. Only used by
/// the `TriggerNode`.
PbProtocol::svector3 PackRoundedDirection(const Vector3& direction);

/// Requests that the actor pick up an item.
void SendPickUp(int32_t actionId, const GameEntity& picker, const GameEntity& item);
/// Requests a summoning action. `angles` are Euler angles.
void SendSummon(int32_t actionId, const GameEntity& actor, const Vector3& position, const Vector3& angles);

/// Stores the type and force of a movement node, such as a `PushNode`, for the server. The next `TriggerNode` without
/// targets sends them in the field for targets, even if it runs for another actor. Does nothing for actors that this
/// client doesn't control.
void StoreMovementHint(const GameEntity& actor, PbProtocol::EActionNodeType type, float value);

}  // namespace ActionMessages

}  // namespace Quillory
