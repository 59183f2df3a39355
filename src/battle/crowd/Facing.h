#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

class GameEntity;

namespace PVE2GamePlayUtils {

/// Turns the entity about the vertical, as from the source to the target; not at all when one is above the other.
void Face2Position(GameEntity& entity, const Vector3& source, const Vector3& target);
/// Turns the entity without a delay: its models turn too, and a monster of the crowd walks that way.
void Face2PositionNow(GameEntity& entity, const Vector3& source, const Vector3& target);

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
