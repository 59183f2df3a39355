#pragma once

#include <optional>

#include "engine/math/Vector.h"

namespace Quillory {

class AIContextComponent;
class GameEntity;
class NavMeshAgent;
enum class NavigationType;

bool MayWalk(const GameEntity& bot);
/// Sets the velocity that a bot's animation and the other clients see: level and towards the point, or none for his own
/// place. The agent does the moving. Nothing for the player in auto battle, whom the stick moves.
void HeadFor(const GameEntity& bot, const Vector3& point);
void StopWalking(const GameEntity& bot, NavMeshAgent& agent, AIContextComponent& mind);
/// The first corner of the agent's path that is more than half a metre away; none for a path of more than 255 corners.
std::optional<Vector3> NextCornerOf(const NavMeshAgent& agent, const Vector3& position);

/// The goal's name for captions and the debug-draw list.
const char* NameOf(NavigationType type);
void DrawWay(const NavMeshAgent& agent, const GameEntity* target, const Vector3& next);

}  // namespace Quillory
