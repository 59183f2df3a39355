#pragma once

#include <array>

#include "engine/base/Delegate.h"
#include "engine/scene/Transform.h"

namespace Quillory {

/// Moves a transform along a smooth arc to a target that may move.
class MotionCurve {
public:
    static constexpr float MinPos = 0, MaxPos = 2;

    /// Starts an arc that ends `targetHeight` above the target. `midway` and `midHeight` define a point on the arc: the
    /// fraction of the distance, and the height above the straight line. `EvaluatePosition` reaches the end of the
    /// arc after two thirds of `motionTime`. The rest of the time is for following a target that moves away.
    void InitCurve(Transform& target, Transform& mover, float targetHeight, float midway, float midHeight,
                   float motionTime, OwnedDelegate<void()> onFinished = {});
    void Reset() { *this = {}; }
    /// Advances the movement by `step` seconds, and returns whether it continues. The movement ends within half a metre
    /// of the target, when the target is destroyed, or when the time is up; `onFinished` is then called.
    bool MoveTargetOnCurve(float step);
    bool ValidCurve() const { return m_valid; }
    /// Returns the position on the arc after the given fraction of the motion time.
    Vector3 EvaluatePosition(float part) const;

private:
    void UpdateControlPoints();
    bool CheckTarget();
    bool Finish();

    OwnedDelegate<void()> OnCurveFinished;
    std::array<Vector3, 3> m_Waypoints{{{0, 0, -5}, {}, {0, 0, 5}}};
    std::array<Vector3, 2> m_ControlPoints1, m_ControlPoints2;
    Ref<Transform> m_curveMover, m_target;
    Vector3 m_targetPos;
    float m_motionTime = 0, m_elapsedTime = 0, m_targetHeight = 0;
    bool m_valid = false;
};

}  // namespace Quillory
