/*
 * Tests whether targets lie in an attack area, picks positions on an arc, and grades explosion
 * hits by distance. Nothing is remembered between calls: the caller supplies the counter that
 * steps along the arc. Borders count as inside in all the area and distance checks.
 */
#include "battle/queries/Regions.h"

#include "battle/movement/TransformComponent.h"
#include "engine/math/Quaternion.h"
#include "engine/math/Random.h"

namespace Quillory {

namespace {

Vector3 Flat(const Vector3& v) {
    return {v.x, 0, v.z};
}

/// Converts a counter to the index of a position on the arc, which runs back and forth.
int32_t SlotOf(int32_t findCnt, int32_t divideCnt, bool isClockwise) {
    // With three positions and `isClockwise` set, a `findCnt` of 3 gives ring 1 and slot 0, which
    // is mirrored to position 2. This repeats the last position of ring 0 before the run turns
    // back.
    const int32_t ring = findCnt / divideCnt, slot = findCnt % divideCnt;
    const bool odd = ring % 2 == 1;
    return odd == isClockwise ? divideCnt - 1 - slot : slot;
}

}  // namespace

bool IsInFanShapeOnXZ(const Vector3& source, const Vector3& target, const Vector3& forward, float angle, float range) {
    const Vector3 offset = Flat(target - source);
    if (offset.Length() > range) return false;
    // The angle counts to both sides of `forward`, so 90 allows 45 degrees each way. A full circle
    // skips the direction test.
    return angle == 360 || Angle(Flat(forward), offset) <= angle / 2;
}

bool CheckTargetInLineRegion(const GameEntity& entity, const Vector3& srcPos, const Vector3& forward,
                             const Vector3& upDir, const Vector3& rightDir, const Vector3& lineParams) {
    const auto* transform = entity.transformComponent();
    if (!transform) return false;
    const Vector3 position = transform->GetPosition();
    // `left` and `right` lie on the box's upper edges, `bottom` on its lower left edge. `srcPos`
    // is at mid-height: a height of 2 reaches 1 up and 1 down.
    const Vector3 top = srcPos + upDir * lineParams.y / 2;
    const Vector3 left = top - rightDir * lineParams.x / 2, right = top + rightDir * lineParams.x / 2;
    const Vector3 bottom = left - upDir * lineParams.y;
    return Dot(rightDir, position - left) >= 0 && Dot(rightDir, position - right) <= 0 &&
           Dot(forward, position - left) >= 0 && Dot(upDir, position - left) <= 0 && Dot(upDir, position - bottom) >= 0;
}

Vector3 GetTargetPosInAroundRegion(float& curAngle, const Vector3& srcPos, const Vector3& forward, const Vector3& YAxis,
                                   float startAngle, float angleRegion, float distance, int32_t findCnt,
                                   int32_t divideCnt, bool isClockwise) {
    if (divideCnt == 0) {
        curAngle = Random::Range(0.0f, angleRegion);
    } else {
        const int32_t slot = findCnt == -1 ? Random::Range(0, divideCnt) : SlotOf(findCnt, divideCnt, isClockwise);
        // The last position is one step short of the arc's end: 90 degrees and three positions
        // give 0, 30 and 60.
        curAngle = angleRegion / static_cast<float>(divideCnt) * static_cast<float>(slot);
    }
    curAngle += startAngle;
    return srcPos + Quaternion::AngleAxis(curAngle, YAxis) * forward.Normalized() * distance;
}

void BlastDamageCal(const Vector3& srcPos, const Vector3& target, float innerRadius, float normalRadius,
                    float reduceRatio, PbProtocol::EActorPartType& hurtPart, float& ratio) {
    const float distance = Distance(srcPos, target);
    hurtPart = distance <= innerRadius ? PbProtocol::EActorPartType_Head : PbProtocol::EActorPartType_Body;
    // The larger radius counts, so a head hit keeps the factor 1 even if `normalRadius` is smaller
    // than `innerRadius`.
    ratio = distance <= std::max(innerRadius, normalRadius) ? 1 : reduceRatio;
}

}  // namespace Quillory
