#pragma once

#include "engine/math/Quaternion.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;

/// Applies actor records from the server to the battle.
namespace ActorRecords {

/// Creates or updates the actor from the sections that the record contains. Skips a section if its data is missing, or
/// if the actor lacks the component for it.
void updateActor(const PbProtocol::ActorInfo& info);

/// Returns the actor's entity, and creates it if necessary. Sets the entity's player ID and owner. `info.actorBaseData`
/// must not be null.
GameEntity& GetOrCreateEntity(const PbProtocol::ActorInfo& info);

Vector3 PositionOf(const PbProtocol::ActorPositionData& data);
/// Returns the rotation as it was sent, which is only approximately normalised.
Quaternion RotationOf(const PbProtocol::ActorPositionData& data);
/// Converts a property from the unit that the server sends to the unit in which `ActorDataComponent` stores it.
int32_t PropertyValue(int32_t type, int32_t sent);

}  // namespace ActorRecords

}  // namespace Quillory
