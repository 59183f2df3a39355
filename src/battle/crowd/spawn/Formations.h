#pragma once

#include <span>
#include <vector>

#include "engine/math/Vector.h"

namespace Quillory {

/// The shape of a group of monsters.
class IFormation {
public:
    virtual ~IFormation() = default;
    /// Returns the positions of the members relative to the formation: x is to the right, z is forward. The first row
    /// is in front.
    virtual std::vector<Vector3> GetPositions(int32_t unitCount) const = 0;
};

/// A block of monsters with `ColumnCount` columns. If `ColumnCount` is 0, `GetPositions` returns an empty list.
struct RectangleFormation final : IFormation {
    RectangleFormation(int32_t columnCount, float apart, bool center, bool pivot)
        : ColumnCount(columnCount), spacing(apart), centerUnits(center), pivotInMiddle(pivot) {}
    std::vector<Vector3> GetPositions(int32_t unitCount) const override;

    int32_t ColumnCount;
    float spacing;
    /// `centerUnits`: whether the last row is centred if it is incomplete. `pivotInMiddle`: whether the middle row is
    /// at z = 0 instead of the first row.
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

/// A formation in the shape of an arc of `circleAngle` degrees.
struct CircleFormation final : IFormation {
    CircleFormation(float apart, float degrees);
    std::vector<Vector3> GetPositions(int32_t unitCount) const override;

    float spacing, circleAngle;
};

/// A formation in the shape of a V, with the tip in front.
struct ConeFormation final : IFormation {
    ConeFormation(float apart, bool pivot) : spacing(apart), pivotInMiddle(pivot) {}
    std::vector<Vector3> GetPositions(int32_t unitCount) const override;

    float spacing;
    bool pivotInMiddle;
};

struct UnitsFormationPositions {
    /// Positions of the members, in world space.
    std::vector<Vector3> UnitPositions;
    /// Yaw of the formation, in degrees.
    float FacingAngle = 0;
};

namespace UnitFormationHelper {

/// Moves the formation so that its middle row is at z = 0.
void ApplyFormationCentering(std::span<Vector3> positions, float rowCount, float rowSpacing);
/// Returns a random horizontal offset of up to `factor` on each axis.
Vector3 GetNoise(float factor);

}  // namespace UnitFormationHelper

namespace FormationPositioner {

std::vector<Vector3> GetAlignedPositions(int32_t unitCount, const IFormation& formation, const Vector3& targetPosition,
                                         float targetAngle);
/// Returns the positions of the members in a formation around `targetPosition`. If the members are currently farther
/// away than `rotationThreshold`, the formation faces the target. Otherwise, it faces in the direction of the z axis.
UnitsFormationPositions GetPositions(std::span<const Vector3> currentPositions, const IFormation& formation,
                                     const Vector3& targetPosition, float rotationThreshold);
Vector3 RotatePointAroundPivot(const Vector3& point, const Vector3& pivot, const Vector3& angles);
float YawOf(const Vector3& direction);

}  // namespace FormationPositioner

}  // namespace Quillory
