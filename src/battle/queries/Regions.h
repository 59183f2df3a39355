#pragma once

#include "battle/queries/QueryBuffers.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

// Attack areas. Lengths are in metres, angles in degrees.

/// Returns whether the target is in a sector in front of the source, seen from above. `angle` is the sector's full
/// angle.
bool IsInFanShapeOnXZ(const Vector3& source, const Vector3& target, const Vector3& forward, float angle, float range);
/// Returns whether the entity is in an infinitely long box in front of the source, `lineParams.x` wide and
/// `lineParams.y` high. The directions must be perpendicular and normalised.
bool CheckTargetInLineRegion(const GameEntity& entity, const Vector3& srcPos, const Vector3& forward,
                             const Vector3& upDir, const Vector3& rightDir, const Vector3& lineParams);
/// Returns one of `divideCnt` positions on an arc around the source, and the position's angle in `curAngle`. The arc
/// starts `startAngle` degrees from `forward`.
///
/// As `findCnt` increases, the result runs through the positions back and forth: with three positions 0, 1, 2, 2, 1, 0
/// and so on or, if `isClockwise` is false, 2, 1, 0, 0, 1, 2. If `findCnt` is -1, the position is chosen randomly. If
/// `divideCnt` is 0, the angle is random.
Vector3 GetTargetPosInAroundRegion(float& curAngle, const Vector3& srcPos, const Vector3& forward, const Vector3& YAxis,
                                   float startAngle, float angleRegion, float distance, int32_t findCnt,
                                   int32_t divideCnt, bool isClockwise);
/// Calculates which body part an explosion hits, and the damage factor `ratio`. Within `innerRadius`, the explosion
/// hits the head, otherwise the body. Beyond `normalRadius`, `ratio` is `reduceRatio` instead of 1.
void BlastDamageCal(const Vector3& srcPos, const Vector3& target, float innerRadius, float normalRadius,
                    float reduceRatio, PbProtocol::EActorPartType& hurtPart, float& ratio);

}  // namespace Quillory
