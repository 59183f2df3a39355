#pragma once

#include "engine/math/Quaternion.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;

/// Brings the server's records of actors into the battle's world.
namespace ActorRecords {

/// Makes, completes or updates the actor by the sections that the record names. A section is skipped when its data, or
/// the component that takes it, is missing.
void updateActor(const PbProtocol::ActorInfo& info);

/// The entity of a record with base data, made when it is first asked for, with the record's player and owner.
GameEntity& EntityFor(const PbProtocol::ActorInfo& info);

Vector3 PositionOf(const PbProtocol::ActorPositionData& data);
/// The rotation as it was sent, without a length of exactly 1.
Quaternion RotationOf(const PbProtocol::ActorPositionData& data);
/// A property's value as the client counts it.
int32_t PropertyValue(int32_t type, int32_t sent);

}  // namespace ActorRecords

}  // namespace Quillory
