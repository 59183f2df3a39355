#pragma once

#include <span>
#include <vector>

#include "engine/math/Vector.h"

namespace Quillory {

/// A shape in which monsters march.
class IFormation {
public:
    virtual ~IFormation() = default;
    /// The places of the members: x is to the right and z forward; rows lie behind the first.
    virtual std::vector<Vector3> GetPositions(int32_t unitCount) const = 0;
};

/// Rows of `ColumnCount` members. Nobody has a place in one without columns.
struct RectangleFormation final : IFormation {
    RectangleFormation(int32_t columnCount, float apart, bool center, bool pivot)
        : ColumnCount(columnCount), spacing(apart), centerUnits(center), pivotInMiddle(pivot) {}
    std::vector<Vector3> GetPositions(int32_t unitCount) const override;

    int32_t ColumnCount;
    float spacing;
    /// A short last row stands in the middle; the middle row, not the first, lies at z = 0.
    bool centerUnits, pivotInMiddle;
};

struct TriangleFormation final : IFormation {
    TriangleFormation(float apart, bool center, bool pivot)
        : spacing(apart), centerUnits(center), pivotInMiddle(pivot) {}
    std::vector<Vector3> GetPositions(int32_t unitCount) const override;

    float spacing;
    bool centerUnits, pivotInMiddle;
};

struct LineFormation final : IFormation {
    explicit LineFormation(float apart) : spacing(apart) {}
    std::vector<Vector3> GetPositions(int32_t unitCount) const override;

    float spacing;
};

/// An arc of `circleAngle` degrees.
struct CircleFormation final : IFormation {
    CircleFormation(float apart, float degrees);
    std::vector<Vector3> GetPositions(int32_t unitCount) const override;

    float spacing, circleAngle;
};

/// A formation like a hollow V.
struct ConeFormation final : IFormation {
    ConeFormation(float apart, bool pivot) : spacing(apart), pivotInMiddle(pivot) {}
    std::vector<Vector3> GetPositions(int32_t unitCount) const override;

    float spacing;
    bool pivotInMiddle;
};

struct UnitsFormationPositions {
    /// The members' places in the world.
    std::vector<Vector3> UnitPositions;
    /// The yaw of the formation in degrees.
    float FacingAngle = 0;
};

namespace UnitFormationHelper {

/// Moves the middle row to z = 0.
void ApplyFormationCentering(std::span<Vector3> positions, float rowCount, float rowSpacing);
/// A random level offset of at most so much on each axis.
Vector3 GetNoise(float factor);

}  // namespace UnitFormationHelper

namespace FormationPositioner {

std::vector<Vector3> GetAlignedPositions(int32_t unitCount, const IFormation& formation, const Vector3& targetPosition,
                                         float targetAngle);
/// The members' places at the target. They face the way there, if that is longer than the threshold.
UnitsFormationPositions GetPositions(std::span<const Vector3> currentPositions, const IFormation& formation,
                                     const Vector3& targetPosition, float rotationThreshold);
Vector3 RotatePointAroundPivot(const Vector3& point, const Vector3& pivot, const Vector3& angles);
float YawOf(const Vector3& direction);

}  // namespace FormationPositioner

}  // namespace Quillory
