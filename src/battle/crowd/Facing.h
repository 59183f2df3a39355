#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

class GameEntity;

namespace PVE2GamePlayUtils {

/// Turns the entity horizontally, so that it faces in the direction from `source` to `target`. Does nothing if one
/// point is straight above the other.
void Face2Position(GameEntity& entity, const Vector3& source, const Vector3& target);
/// Turns the entity and its models immediately, in the direction from `source` to `target`. If the entity is a monster
/// of the crowd, it also starts walking in this direction.
void Face2PositionNow(GameEntity& entity, const Vector3& source, const Vector3& target);

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
