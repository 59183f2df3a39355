#pragma once

#include "battle/queries/QueryBuffers.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

// Plain geometry of attacks. Lengths are in metres, angles in degrees.

/// Whether the target lies in the fan, seen from above.
bool IsInFanShapeOnXZ(const Vector3& source, const Vector3& target, const Vector3& forward, float angle, float range);
/// Whether the entity is in a box ahead of the source, `lineParams.x` wide, `lineParams.y` high and without an end. The
/// directions are square to each other and have length 1.
bool CheckTargetInLineRegion(const GameEntity& entity, const Vector3& srcPos, const Vector3& forward,
                             const Vector3& upDir, const Vector3& rightDir, const Vector3& lineParams);
/// A point on an arc around the source, and its angle. The arc has `divideCnt` places; `findCnt` counts through them
/// and back again, and -1 draws one. Without places the angle is drawn.
Vector3 GetTargetPosInAroundRegion(float& curAngle, const Vector3& srcPos, const Vector3& forward, const Vector3& YAxis,
                                   float startAngle, float angleRegion, float distance, int32_t findCnt,
                                   int32_t divideCnt, bool isClockwise);
/// What a blast hurts, and how much: near it the head is hurt, beyond the normal radius the damage shrinks.
void BlastDamageCal(const Vector3& srcPos, const Vector3& target, float innerRadius, float normalRadius,
                    float reduceRatio, PbProtocol::EActorPartType& hurtPart, float& ratio);

}  // namespace Quillory
