/*
 * Collects actors around a point with physics overlaps and ranks them for aiming. A public query
 * first fills the colliders in the shared LastQuery buffer, then ListTargets filters them by a
 * Search and packs the matches into the targets of the same buffer. Callers must therefore finish
 * with a returned list before they start another overlap. OverlapSphereWithPlayerReturnOne goes
 * one step further and reduces the list to a single target by comparing candidates pairwise.
 */
#include "battle/queries/ActorQueries.h"

#include "battle/GameLayers.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/queries/RayQueries.h"
#include "core/profiling/ProfilerFactory.h"

namespace Quillory {

namespace {

constexpr int32_t kOutsideEveryCamp = -1;

// The defaults are the strictest settings: no actors outside every camp, and none behind the
// ground. It refers to the caller's position without copying it, so it must not outlive the query.
struct Search {
    const Vector3& from;
    int32_t camp;
    bool outsiders = false;
    bool throughWall = false;
};

bool IsHiddenByGround(const GameEntity& entity, const Vector3& from) {
    const auto* transform = entity.transformComponent();
    // An actor without a middle node can't be tested, so it counts as visible.
    if (!transform || !transform->MiddleNode()) return false;
    const Vector3 offset = transform->MiddleNode()->Position() - from;
    const RaycastHit* ground = nullptr;
    // This ray is cast while ListTargets is still looping over the colliders, so it must leave
    // them and their count alone.
    return IsRaycastGround(from, offset, offset.Length(), ground, true);
}

bool Matches(const Search& search, const GameEntity* entity) {
    if (!entity || entity->BeDestory()) return false;
    const auto* actor = entity->actorDataComponent();
    if (!actor || !actor->IsFoeOf(search.camp)) return false;
    if (actor->Camp == kOutsideEveryCamp && !search.outsiders) return false;
    // The ray is the costliest test, so it comes last and is skipped for actors already rejected.
    return search.throughWall || !IsHiddenByGround(*entity, search.from);
}

uint32_t ActorMask() {
    return BattleLayers()._player_NoCollisionMask | BattleLayers()._player_CollisionMask;
}

void OverlapSphere(const Vector3& centre, float radius) {
    LastQuery().colliderCount = Physics::OverlapSphereNonAlloc(centre, radius, LastQuery().colliders, {ActorMask()});
}

/// Returns those actors found by the last overlap query that match `search`.
std::span<const EntityRef> ListTargets(const Search& search) {
    QueryBuffers& found = LastQuery();
    size_t count = 0;
    for (int32_t i = 0; i < found.colliderCount; ++i) {
        GameEntity* entity = EntityOf(found.colliders[i]);
        // Matches are packed at the front, so the target buffer needs room for as many entries as
        // there are colliders. Duplicates aren't removed: an actor found through two colliders is
        // listed twice.
        if (Matches(search, entity)) found.targets[count++] = entity;
    }
    // Entries after the count may be left over from an earlier query, so the span leaves them out.
    return std::span(found.targets).first(count);
}

}  // namespace

std::span<const EntityRef> OverlapSphereWithPlayer(const Vector3& sourcePos, float radius, int32_t camp) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.OverlapSphereWithPlayer");
    OverlapSphere(sourcePos, radius);
    return ListTargets({sourcePos, camp});
}

std::span<const EntityRef> OverlapSphereWithPlayerNotReturn(const Vector3& sourcePos, float radius, int32_t camp) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.OverlapSphereWithPlayer2");
    OverlapSphere(sourcePos, radius);
    return ListTargets({.from = sourcePos, .camp = camp, .outsiders = true});
}

GameEntity* EnemyNear(const GameEntity& actor, const Vector3& position, float radius) {
    if (!actor.actorDataComponent()) return nullptr;
    // The list has the order of the overlap result, so the actor returned isn't necessarily the
    // nearest one.
    for (const EntityRef& found : OverlapSphereWithPlayer(position, radius, actor.actorDataComponent()->Camp)) {
        if (found != &actor) return found.Get();
    }
    return nullptr;
}

std::span<const EntityRef> OverlapCapsuleWithPlayer(const Vector3& sourcePos, float length, float radius, int32_t camp,
                                                    const GameEntity& src, bool throughWall) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.OverlapCapsuleWithPlayer");
    // The source must have a transform, which sets the direction of the capsule. The round ends
    // add the radius: with length 10 and radius 1, it reaches from 1 behind the position to 11 in
    // front.
    const Vector3 end = sourcePos + need(src.transformComponent(), "transform of a source").GetForward() * length;
    QueryBuffers& found = LastQuery();
    found.colliderCount = Physics::OverlapCapsuleNonAlloc(end, sourcePos, radius, found.colliders, {ActorMask()});
    return ListTargets({.from = sourcePos, .camp = camp, .outsiders = true, .throughWall = throughWall});
}

GameEntity* OverlapSphereWithPlayerReturnOne(const Vector3& sourcePos, const Vector3& forward, float radius,
                                             int32_t camp, const GameEntity& src, float threshold,
                                             const Vector3& camPos) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Physics.OverlapSphereWithPlayer3");
    OverlapSphere(sourcePos, radius);
    GameEntity* choice = nullptr;
    for (const EntityRef& actor : ListTargets({sourcePos, camp})) {
        // The comparison below needs a position for each candidate, so actors without a transform
        // must be dropped here.
        if (!actor->transformComponent() || !actor->CanbeHurt()) continue;
        choice = _sortPveAimTarget(src, forward, choice, actor.Get(), threshold, camPos);
    }
    return choice;
}

static Vector3 PositionOfAimTarget(const GameEntity& entity) {
    return need(entity.transformComponent(), "transform of an aim target").GetPosition();
}

/// Returns the cosine of the horizontal angle between the camera's direction and an entity.
static float FacingOf(const GameEntity& entity, const Vector3& forward, const Vector3& camPos) {
    const Vector3 offset = PositionOfAimTarget(entity) - camPos;
    return Dot(forward.Normalized(), Vector3{offset.x, 0, offset.z}.Normalized());
}

GameEntity* _sortPveAimTarget(const GameEntity& source, const Vector3& forward, GameEntity* cacheTarget,
                              GameEntity* target, float threshold, const Vector3& camPos) {
    // Only the new target is checked for being behind the camera. The cached one is expected to
    // have passed this check when it was chosen. It may be null, but the target may not.
    const float targetFacing = FacingOf(*target, forward, camPos);
    const bool isBehindCamera = targetFacing < 0;
    if (isBehindCamera) return cacheTarget;
    if (!cacheTarget) return target;

    const float distance = Distance(PositionOfAimTarget(*target), PositionOfAimTarget(source));
    const float oldDistance = Distance(PositionOfAimTarget(*cacheTarget), PositionOfAimTarget(source));
    // These two lines decide only if exactly one target is within the threshold. With a threshold
    // of 5, a target at 4 beats one at 8, even if the latter is closer to the middle of the view.
    if (distance <= threshold && threshold < oldDistance) return target;
    if (oldDistance <= threshold && threshold < distance) return cacheTarget;

    // A target is straight ahead if it is up to 60 degrees from the middle of the view.
    constexpr float kCosineOf60Degrees = 0.5f;
    const float oldFacing = FacingOf(*cacheTarget, forward, camPos);
    const bool isAhead = targetFacing > kCosineOf60Degrees, wasAhead = oldFacing > kCosineOf60Degrees;
    // If both or neither are ahead, the nearer one wins, and a tie goes to the new target.
    // Otherwise distance no longer counts: with both inside the threshold, a cached target at 9
    // with cosine 0.9 beats a new one at 6 with cosine 0.4.
    if (isAhead == wasAhead) return distance <= oldDistance ? target : cacheTarget;
    // Only one of the two is straight ahead: the one with the larger cosine. Choose it, even if the other one is
    // nearer.
    return targetFacing > oldFacing ? target : cacheTarget;
}

}  // namespace Quillory
