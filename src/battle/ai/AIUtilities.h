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
/// Finds the farthest point on the navigation mesh in the direction `forward`, at most `maxDistance` away from `start`.
/// The point may be up to `range` to the side. If there is none, sets `position` to `start` and returns false.
bool SamplePostionInNavMeshMaxDistance(const Vector3& start, const Vector3& forward, float maxDistance, float range,
                                       Vector3& position);
float DistanceInXZPlaneSquare(const Vector3& a, const Vector3& b);
/// Returns whether the agent can find a path. Only checks the next five metres, unless the bot is dribbling a football.
bool CalculateNextPath(const NavMeshAgent* agent, const Vector3& destination, bool isDribbleFootBall);
/// Finds a random point on the navigation mesh near `centre`. Tries to keep a distance of at least `minDistance` from
/// the target. Returns false if there is no such point. In this case, `position` may be outside the mesh.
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
/// Clears the bot's target if it is dead, invisible or destroyed, or if it has left the sector in front of the bot
/// (`player`). In the last case, the bot still walks to the target, unless `discard` is true.
void ResetTargetState(const AIEntity& aiEntity, const GameEntity& player, float angle, float range, bool discard);
/// Returns a matcher for the possible enemies of the bot `player`. Empty if `player` is null.
std::optional<Matcher> GetEnemyMatcherForAI(const GameEntity* player);

/// Makes `player` face in the direction `end`, either immediately or by turning gradually. For a gradual turn, `begin`
/// must be the current direction, and `nCompIndex` the index of `SmoothRotateComponent`.
void Face2Position(const Vector3& begin, const Vector3& end, GameEntity& player, int nCompIndex, bool bImmediate);
/// Turns towards the target and pulls the trigger if an enemy is in the line of fire. Otherwise releases the trigger
/// and returns false.
bool Fire2Enemy(const GameEntity* target, GameEntity& player, float range, const AIEntity& aiEntity);
void CeaseFire(const GameEntity& player, const AIEntity& aiEntity);

/// Returns the actor's `State` flags; `None` if it has no state component.
uint32_t StateOf(const GameEntity& actor);
/// Returns the `actor_type` in the actor's row of the table ActorInfos; 0 if the actor has no row.
int32_t RowTypeOf(const GameEntity& actor);
bool IsOfRow(const GameEntity& actor, int32_t actorTblId);
/// Returns whether the item is a coin that is still playing its spawn animation.
bool IsAppearing(const GameEntity& item);

}  // namespace AIUtilities

}  // namespace Quillory
