#include "battle/crowd/spawn/Formations.h"

#include <algorithm>
#include <numeric>

#include "engine/base/Debug.h"
#include "engine/math/Numbers.h"
#include "engine/math/Quaternion.h"
#include "engine/math/Random.h"

namespace Quillory {

/// Adds a centred row with space for `width` members, but only fills the first `units` places from the left.
static void AddFormationRow(std::vector<Vector3>& positions, int32_t row, int32_t units, int32_t width, float spacing) {
    const float left = -0.5f * spacing * static_cast<float>(width - 1);
    for (int32_t i = 0; i < units; ++i)
        positions.push_back({left + spacing * static_cast<float>(i), 0, -spacing * static_cast<float>(row)});
}

std::vector<Vector3> RectangleFormation::GetPositions(int32_t unitCount) const {
    std::vector<Vector3> positions;
    if (ColumnCount < 0) Debug::LogError("A rectangle of monsters cannot have {0} columns", ColumnCount);
    const int32_t width = std::min(ColumnCount, unitCount);
    if (width <= 0) return positions;
    int32_t rows = 0;
    for (int32_t remaining = unitCount; remaining > 0; remaining -= width) {
        const int32_t units = std::min(width, remaining);
        // An incomplete last row is either centred, or filled from the left like a complete one.
        const int32_t rowWidth = centerUnits ? units : width;
        AddFormationRow(positions, rows++, units, rowWidth, spacing);
    }
    // Each row is already centred. Also move the middle row to z = 0.
    if (pivotInMiddle) UnitFormationHelper::ApplyFormationCentering(positions, static_cast<float>(rows), spacing);
    return positions;
}

std::vector<Vector3> TriangleFormation::GetPositions(int32_t unitCount) const {
    std::vector<Vector3> positions;
    int32_t rows = 0;
    for (int32_t remaining = unitCount; remaining > 0; remaining -= rows) {
        const int32_t width = rows + 1, units = std::min(width, remaining);
        const int32_t rowWidth = centerUnits ? units : width;
        AddFormationRow(positions, rows++, units, rowWidth, spacing);
    }
    if (pivotInMiddle) UnitFormationHelper::ApplyFormationCentering(positions, static_cast<float>(rows), spacing);
    return positions;
}

std::vector<Vector3> LineFormation::GetPositions(int32_t unitCount) const {
    std::vector<Vector3> positions;
    if (unitCount > 0) AddFormationRow(positions, 0, unitCount, unitCount, spacing);
    return positions;
}

CircleFormation::CircleFormation(float apart, float degrees) : spacing(apart), circleAngle(std::min(degrees, 360.0f)) {
    if (circleAngle > 0) return;
    Debug::LogError("A circle of monsters cannot have {0} degrees; it takes 360", degrees);
    circleAngle = 360;
}

std::vector<Vector3> CircleFormation::GetPositions(int32_t unitCount) const {
    if (unitCount < 2) return {Vector3()};
    const float step = circleAngle / static_cast<float>(unitCount) * kDegreesToRadians;
    const float radius = spacing * 0.5f / std::sin(step * 0.5f);
    std::vector<Vector3> positions;
    for (float angle = 0; std::ssize(positions) < unitCount; angle += step)
        positions.push_back({radius * std::cos(angle), 0, radius * std::sin(angle)});
    return positions;
}

std::vector<Vector3> ConeFormation::GetPositions(int32_t unitCount) const {
    std::vector<Vector3> positions;
    float rows = 0;
    for (; std::ssize(positions) < unitCount; ++rows) {
        const float back = rows * spacing;
        positions.push_back({-back / 2, 0, -back});
        if (rows > 0 && std::ssize(positions) < unitCount) positions.push_back({back / 2, 0, -back});
    }
    if (pivotInMiddle) UnitFormationHelper::ApplyFormationCentering(positions, rows, spacing);
    return positions;
}

void UnitFormationHelper::ApplyFormationCentering(std::span<Vector3> positions, float rowCount, float rowSpacing) {
    for (Vector3& position : positions) position.z += std::max(0.0f, (rowCount - 1) * rowSpacing * 0.5f);
}

Vector3 UnitFormationHelper::GetNoise(float factor) {
    return {Random::Range(-factor, factor), 0, Random::Range(-factor, factor)};
}

std::vector<Vector3> FormationPositioner::GetAlignedPositions(int32_t unitCount, const IFormation& formation,
                                                              const Vector3& targetPosition, float targetAngle) {
    std::vector<Vector3> positions = formation.GetPositions(unitCount);
    for (Vector3& position : positions)
        position = targetPosition + RotatePointAroundPivot(position, {}, {0, targetAngle, 0});
    return positions;
}

UnitsFormationPositions FormationPositioner::GetPositions(std::span<const Vector3> currentPositions,
                                                          const IFormation& formation, const Vector3& targetPosition,
                                                          float rotationThreshold) {
    if (currentPositions.empty()) return {};
    const auto count = static_cast<int32_t>(currentPositions.size());
    const Vector3 sum = std::accumulate(currentPositions.begin(), currentPositions.end(), Vector3());
    const Vector3 toTarget = targetPosition - sum / static_cast<float>(count);
    const float facing = toTarget.Length() > rotationThreshold ? YawOf(toTarget) : 0;
    return {GetAlignedPositions(count, formation, targetPosition, facing), facing};
}

Vector3 FormationPositioner::RotatePointAroundPivot(const Vector3& point, const Vector3& pivot, const Vector3& angles) {
    return Quaternion::Euler(angles) * (point - pivot) + pivot;
}

float FormationPositioner::YawOf(const Vector3& direction) {
    return std::atan2(direction.x, direction.z) * kRadiansToDegrees;
}

}  // namespace Quillory
