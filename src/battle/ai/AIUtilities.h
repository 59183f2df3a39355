#pragma once

#include <optional>

#include "ecs/framework/Matcher.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class AIEntity;
class GameEntity;
class NavMeshAgent;
struct MoveAreasInfo;

/// What the nodes of the bots' trees share. Lengths are in metres, angles in degrees; main thread only.
namespace AIUtilities {

/// The nearest point of the navigation mesh, within half the range or else the whole. False, and the centre, for none.
bool SamplePostionInNavMesh(const Vector3& centre, float range, Vector3& position);
/// The farthest point of the mesh along a direction. False, and the start, for none.
bool SamplePostionInNavMeshMaxDistance(const Vector3& start, const Vector3& forward, float maxDistance, float range,
                                       Vector3& position);
float DistanceInXZPlaneSquare(const Vector3& a, const Vector3& b);
/// Whether there is a path for the next five metres of the way; for a dribbler, for all of it.
bool CalculateNextPath(const NavMeshAgent* agent, const Vector3& destination, bool isDribbleFootBall);
/// A point of the mesh near the centre that keeps away from the target.
bool AiRandomPosition(const Vector3& centre, float range, float minDistance, const GameEntity* target,
                      Vector3& position);
/// Where to stand near a target: in its sight for an attack, else behind cover.
Vector3 GetNextPostion(const Vector3& target, const Vector3& player, const PbProtocol::AIInfosData& row, bool attack);
/// The first area that holds the point; -1 for none.
int32_t GetCurrentAreaIndex(const MoveAreasInfo* areas, const Vector3& position);

/// Whether the target is there, alive and visible; the second, also in the player's fan.
bool CheckCurrentTargetState(const GameEntity* target);
bool CheckCurrentTargetStateAndRange(const GameEntity* player, const GameEntity* target, float angle, float range);
/// Lets go of a target that is gone or out of the fan.
void ResetTargetState(const AIEntity& mind, const GameEntity& player, float angle, float range, bool discard);
/// Matches whom a bot may take for an enemy.
std::optional<Matcher> GetEnemyMatcherForAI(const GameEntity* player);

/// Turns the player along `end`: at once, or step by step through the component of that index.
void Face2Position(const Vector3& begin, const Vector3& end, GameEntity& player, int nCompIndex, bool bImmediate);
/// Turns the player to the target and pulls the trigger if an enemy stands on that line within the range, or lets go.
bool Fire2Enemy(const GameEntity* target, GameEntity& player, float range, const AIEntity& mind);
void CeaseFire(const GameEntity& player, const AIEntity& mind);

/// The `State`s of an actor; `None` for one without.
uint32_t StateOf(const GameEntity& actor);
/// The `actor_type` of the actor's row, or 0.
int32_t RowTypeOf(const GameEntity& actor);
bool IsOfRow(const GameEntity& actor, int32_t actorTblId);
/// Whether the item is a coin that is still being born.
bool IsAppearing(const GameEntity& item);

}  // namespace AIUtilities

}  // namespace Quillory
