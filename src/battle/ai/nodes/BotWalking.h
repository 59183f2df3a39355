#pragma once

#include <optional>

#include "engine/math/Vector.h"

namespace Quillory {

class AIContextComponent;
class GameEntity;
class NavMeshAgent;
enum class NavigationType;

/// Returns whether this client controls the bot, and nothing currently prevents the bot from walking.
bool MayWalk(const GameEntity& bot);
/// Sets a bot's horizontal velocity towards `point`, or to zero if the bot has arrived. The navigation agent moves the
/// bot; the velocity is only needed for animations and for other clients. Does nothing for the local player in auto
/// battle.
void SetVelocityTowards(const GameEntity& bot, const Vector3& point);
/// Stops the bot and its agent, and clears the bot's goal. The bot keeps fighting the same enemy.
void StopWalking(const GameEntity& bot, NavMeshAgent& agent, AIContextComponent& context);
/// Makes a bot turn gradually towards `point`.
void TurnTowards(GameEntity& bot, const Vector3& point);
/// Returns the first corner of the agent's path that is more than half a metre away. Empty if there is none, or if the
/// path has more than 255 corners.
std::optional<Vector3> NextCornerOf(const NavMeshAgent& agent, const Vector3& position);

/// Returns the name of the type for debug output.
const char* NameOf(NavigationType type);
void DrawPath(const NavMeshAgent& agent, const GameEntity* target, const Vector3& next);

}  // namespace Quillory
