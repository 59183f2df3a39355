#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

class GameEntity;

bool MayWalk(const GameEntity& bot);
/// The velocity that his animation and the other clients see: level, and towards that point, or none for his own
/// place. The agent does the moving. Nothing for the player in auto battle, whom the stick moves.
void HeadFor(const GameEntity& bot, const Vector3& point);

}  // namespace Quillory
