/*
 * Works out the geometry of skill shots: start points, fans of directions, aim points, and the
 * straight legs flown by rebounding bullets and turning missiles. Each leg function returns the
 * end of one stretch together with the heading for the next, so a caller can feed both into the
 * following call. Walls are found by ObstacleAhead, which reads the hits that its ray leaves in
 * the shared LastQuery buffer. Fans and points on a circle come from turning a vector about the up
 * axis.
 */
#include "battle/pve/skills/SkillGeometry.h"

#include <cmath>

#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/animation/WalkBlend.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/crowd/CrowdHelpers.h"
#include "battle/movement/TransformComponent.h"
#include "battle/queries/QueryBuffers.h"
#include "battle/queries/RayQueries.h"
#include "ecs/world/WorldModule.h"
#include "engine/base/Debug.h"
#include "engine/math/Numbers.h"
#include "engine/math/Quaternion.h"
#include "engine/math/Random.h"

namespace Quillory {

namespace PVE2GamePlayUtils {

static Vector3 RotatedRandomly(const Vector3& direction) {
    return Rotated(direction, static_cast<float>(Random::Range(0, 360)));
}

Vector3 Rotated(const Vector3& direction, float degrees, const Vector3& axis) {
    return Quaternion::AngleAxis(degrees, axis) * direction;
}

// The first and last shots lie on the edges of the fan. With an angle of 60 and 4 shots, the step
// is 20, which gives -30, -10, 10 and 30. The check for fewer than 2 shots also prevents a
// division by zero.
float FanAngle(float angle, int32_t count, int32_t index) {
    return count < 2 ? 0 : angle / static_cast<float>(count - 1) * static_cast<float>(index) - angle / 2;
}

std::optional<RaycastHit> ObstacleAhead(const Vector3& from, const Vector3& direction, float length,
                                        bool isOnlyGround) {
    // The cosine must be below this, so the surface has to face the ray by a little more than a
    // right angle. This only works as a cosine because the heading is normalized.
    constexpr float kGrazing = -0.01f;
    const Vector3 heading = direction.Normalized();
    const RaycastHit* ground = nullptr;
    // The ray must be cast before the loop, which reads this ray's hits from the shared buffer.
    // The result is a copy, so it stays valid after later queries.
    if (!IsRaycastGround(from, heading, length, ground, isOnlyGround) || !ground) return std::nullopt;
    std::optional<RaycastHit> nearest;
    for (const RaycastHit& hit : LastQuery().Hits()) {
        const bool opposes = hit.distance > 0 && Dot(hit.normal, heading) < kGrazing;
        if (opposes && (!nearest || hit.distance < nearest->distance)) nearest = hit;
    }
    return nearest;
}

Vector3 SnapToGround(const Vector3& point, float fromAbove) {
    Vector3 ground;
    // The 30 m are measured from the raised start. If fromAbove is 2, the search ends 28 m below
    // the point.
    const bool found = CheckVerticalCollision(point + Vector3::Up() * fromAbove, -30, ground) == HitSurface::Ground;
    // A ground position of exactly zero counts as not found. Only the height is taken from the
    // hit.
    return found && ground != Vector3() ? AtHeight(point, ground.y) : point;
}

void SetAnimatorParams(const Vector3& velocity, const Vector3& forward, AnimatorComponent& animator) {
    const Vector2 axes = WalkBlend(velocity, forward);
    animator.SetFloat(AnimatorComponent::ANIMATOR_AXIS_Z, axes.y);
    // Walking backwards mirrors the sideways axis and sets the scale to -1. Axes of x 0.5 and y
    // -0.8 give X -0.5, Z -0.8 and scale -1, while a slight backward value such as -0.05 still
    // counts as forward.
    animator.SetFloat(AnimatorComponent::ANIMATOR_AXIS_X, axes.y < -0.1f ? -axes.x : axes.x);
    animator.SetFloat(AnimatorComponent::ANIMATOR_MoveScale, axes.y > -0.1f ? 1 : -1);
}

Vector3 GetTargetPos(PVESearchTargetType type, const Vector3& forward, const Vector3& source, float radius) {
    if (type == PVESearchTargetType::STT_RandomCircle) return source + RotatedRandomly(forward) * radius;
    // The random offset is added along the world's x and z axes, whatever the forward direction
    // is. A radius of 4 gives a point 4 ahead, shifted by up to 2 on each axis.
    if (type == PVESearchTargetType::STT_ForwardAreaRandom)
        return source + forward * radius + Vector3{Random::Range(0.0f, radius / 2), 0, Random::Range(0.0f, radius / 2)};
    const std::span names = FieldValue<PVESearchTargetType>::kNames;
    const auto index = static_cast<size_t>(type);
    // The names are looked up by enum value, so their order must match the enum. The bounds check
    // keeps a value outside the enum from reading past the names.
    Debug::LogWarning("TargetSearchType is invalid!!!! {0}", index < names.size() ? names[index] : "?");
    return {};
}

void GetTargetPosList(const Vector3& forward, float fireAngle, int32_t bulletCount, std::vector<Vector3>& directions,
                      bool random) {
    // The list is emptied before forward is read, so forward must not refer to one of its
    // elements.
    directions.clear();
    if (!random && bulletCount < 2) return directions.push_back(forward);
    for (int32_t i = 0; i < bulletCount; ++i) {
        // Random turns are drawn independently, so shots can bunch together. Both variants stay
        // within half the fan angle on either side of forward.
        const float turn = random ? Random::Range(-fireAngle / 2, fireAngle / 2) : FanAngle(fireAngle, bulletCount, i);
        directions.push_back(Rotated(forward, turn));
    }
}

std::optional<Vector3> GetSrcPos(PVEFireSrcPosType type, const GameEntity& weapon, const Vector3& source,
                                 const Vector3& target) {
    using enum PVEFireSrcPosType;
    if (type == FSPT_TargetPosAddSrcHeight) return AtHeight(target, source.y);
    if (type == FSPT_ActorCenter) return source + Vector3{Random::Range(0.0f, 0.3f), 0, Random::Range(0.0f, 0.3f)};
    // FSPT_RandomCircle ends here. Its zero vector still counts as a value, unlike the empty
    // result for a missing muzzle.
    if (type != FSPT_MuzzleRoot) return Vector3();
    const auto* transform = weapon.transformComponent();
    if (transform && transform->ShootMuzzleNode()) return transform->ShootMuzzleNode()->Position();
    Debug::LogError("SrcType MuzzleRoot must have ShootMuzzleNode !");
    return std::nullopt;
}

float CalculateInitialVelocity(const Vector3& start, const Vector3& target, float elevation, float gravity) {
    const float distance = Distance(start, target), angle = elevation * kDegreesToRadians;
    const float climb = 2 * (target.y - start.y) * std::cos(angle) * std::cos(angle);
    return std::sqrt(std::abs(gravity) * distance * distance / (climb + distance * std::tan(angle)));
}

// Treats the rim as a wall whose normal is the horizontal radius at that point, so the bounce
// doesn't change the heading's vertical part.
static BulletLeg ReflectAtRim(const Vector3& rim, const Vector3& centre, const Vector3& heading) {
    return {rim, Reflect(heading, Horizontal(centre - rim).Normalized()).Normalized()};
}

std::optional<BulletLeg> LegToRim(const Vector3& centre, float radius, const Vector3& source,
                                  const Vector3& direction) {
    const Vector3 heading = Horizontal(direction).Normalized();
    // The point of the bullet's line that is nearest to the centre.
    const Vector3 foot = source + heading * Dot(Horizontal(centre - source), heading);
    const float miss = Horizontal(centre - foot).Length();
    // At a miss of 0 the normal would be parallel to the heading, and the bullet would bounce back
    // along the same line. At a miss of radius or more, there is no chord to follow.
    if (!(miss > 0 && miss < radius)) return std::nullopt;
    // Half the chord leads from the foot to the exit side of the circle. With radius 5 and a miss
    // of 3, the rim is 4 beyond the foot. It keeps the height of the source, because the heading
    // is horizontal.
    return ReflectAtRim(foot + heading * std::sqrt(radius * radius - miss * miss), centre, heading);
}

BulletLeg FindRoundReboundIntersectionPoint(const Vector3& centre, float radius, const Vector3& source,
                                            const Vector3& direction) {
    if (const auto leg = LegToRim(centre, radius, source, direction)) return *leg;
    const Vector3 rim = AtHeight(centre + RotatedRandomly(Vector3::Forward()) * radius, source.y);
    return ReflectAtRim(rim, centre, Horizontal(direction).Normalized());
}

BulletLeg GetReboudBulletForwardTargetPos(const Vector3& forward, const Vector3& source, const Vector3& playerPos,
                                          float range) {
    const Vector3 heading = forward.Normalized();
    // Flattening the normal keeps a sloping wall from deflecting the bullet up or down.
    if (const auto wall = ObstacleAhead(source, heading, range))
        return {AtHeight(wall->point, source.y), Reflect(heading, Horizontal(wall->normal).Normalized()).Normalized()};
    const Vector3 rim = AtHeight(playerPos + heading * range, source.y);
    // For a level heading, both points lie on the circle around the player, so the next leg is a
    // chord. A turn of 180 degrees sends the bullet straight back through the player's position.
    const Vector3 onward = Horizontal(playerPos + RotatedRandomly(heading) * range - rim).Normalized();
    // If the random point coincides with the end of this leg, fly back.
    return {rim, onward == Vector3() ? -heading : onward};
}

BulletLeg GetChargeMissibleTurnPos(const Vector3& forward, const Vector3& source, float distance) {
    // The cross product is perpendicular to both the normal and up, so it runs level along the
    // wall. Its side depends only on the normal: a normal of (-1, 0, 0) gives (0, 0, -1).
    if (const auto wall = ObstacleAhead(source, forward, distance))
        return {wall->point, Cross(wall->normal, Vector3::Up()).Normalized()};
    // The wall check normalizes forward but this line doesn't, so forward must have length 1 for
    // both to cover the same distance.
    return {source + forward * distance, forward};
}

void FindTargetListBySkillRadius(const Vector3& centre, float radius, std::vector<GameEntity*>& found) {
    static const Matcher kActors = Matcher::AllOf<TransformComponent, RenderTransformComponent, ActorDataComponent>();
    const GameEntity* player = LocalPlayer();
    const auto* data = player ? player->actorDataComponent() : nullptr;
    // Without a local player or its data there is no camp to compare with, so the list stays as it
    // was.
    if (!data) return;
    for (GameEntity& actor : Crowd::World().GetGroup(kActors).GetEntities()) {
        const int32_t camp = actor.actorDataComponent()->Camp;
        // Actors of camps -1 and 0 are never hostile here, whereas the sphere queries in
        // ActorQueries do return camp 0.
        const bool hostile = camp != data->Camp && camp != -1 && camp != 0;
        if (hostile && Distance(PositionOf(actor), centre) < radius) found.push_back(&actor);
    }
}

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
