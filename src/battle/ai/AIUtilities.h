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

/// Helpers for the tree nodes of bots. Distances are in metres, angles in degrees. Main thread only.
namespace AIUtilities {

/// Finds the point on the navigation mesh that is closest to `centre`: first within half of `range`, then within
/// `range`. If there is none, sets `position` to `centre` and returns false.
bool SamplePostionInNavMesh(const Vector3& centre, float range, Vector3& position);
/// Finds the farthest point on the navigation mesh in a direction, up to `maxDistance` away. The point may be up to
/// `range` off the line. If there is none, sets `position` to `start` and returns false.
bool SamplePostionInNavMeshMaxDistance(const Vector3& start, const Vector3& forward, float maxDistance, float range,
                                       Vector3& position);
float DistanceInXZPlaneSquare(const Vector3& a, const Vector3& b);
/// Returns whether the agent can find a path. Only checks the next five metres, unless the bot is dribbling a football.
bool CalculateNextPath(const NavMeshAgent* agent, const Vector3& destination, bool isDribbleFootBall);
/// Finds a random point on the navigation mesh near `centre` that is at least about `minDistance` away from the target.
/// If this returns false, `position` may be off the mesh.
bool AiRandomPosition(const Vector3& centre, float range, float minDistance, const GameEntity* target,
                      Vector3& position);
/// Returns a good position near the target. Prefers positions with a clear line of fire if `attack` is true, otherwise
/// positions behind cover.
Vector3 GetNextPostion(const Vector3& target, const Vector3& player, const PbProtocol::AIInfosData& row, bool attack);
/// Returns the index of the first area that contains the position; -1 if none does.
int32_t GetCurrentAreaIndex(const MoveAreasInfo* areas, const Vector3& position);

/// Returns whether the target exists, is alive and is visible.
bool CheckCurrentTargetState(const GameEntity* target);
/// Returns whether the target is alive, visible, and within a sector of `angle` degrees and `range` metres in front of
/// `player`.
bool CheckCurrentTargetStateAndRange(const GameEntity* player, const GameEntity* target, float angle, float range);
/// Clears the bot's target if the target is dead, invisible, destroyed or outside the sector in front of `player`. If
/// the target has only left the sector, the bot keeps walking to it unless `discard` is true.
void ResetTargetState(const AIEntity& aiEntity, const GameEntity& player, float angle, float range, bool discard);
/// Returns a matcher for the possible enemies of the bot `player`. Empty if `player` is null.
std::optional<Matcher> GetEnemyMatcherForAI(const GameEntity* player);

/// Turns `player` to the direction `end`. If `bImmediate` is false, turns gradually from the current direction `begin`;
/// `nCompIndex` must then be the index of `SmoothRotateComponent`.
void Face2Position(const Vector3& begin, const Vector3& end, GameEntity& player, int nCompIndex, bool bImmediate);
/// Turns towards the target and pulls the trigger if an enemy is in the line of fire. Otherwise releases the trigger
/// and returns false.
bool Fire2Enemy(const GameEntity* target, GameEntity& player, float range, const AIEntity& aiEntity);
void CeaseFire(const GameEntity& player, const AIEntity& aiEntity);

/// Returns the actor's `State` flags; `None` if it has no state component.
uint32_t StateOf(const GameEntity& actor);
/// Returns `actor_type` from the actor's row in ActorInfos; 0 if it has no row.
int32_t RowTypeOf(const GameEntity& actor);
bool IsOfRow(const GameEntity& actor, int32_t actorTblId);
/// Returns whether the item is a coin that is still playing its spawn animation.
bool IsAppearing(const GameEntity& item);

}  // namespace AIUtilities

}  // namespace Quillory
