#pragma once

#include <array>

#include "engine/base/Delegate.h"
#include "engine/scene/Transform.h"

namespace Quillory {

/// Moves a transform along a smooth arc to a target that may move.
class MotionCurve {
public:
    static constexpr float MinPos = 0, MaxPos = 2;

    /// The arc ends `targetHeight` above the target, and is raised by `midHeight` at the part `midway` of the way. A
    /// target that stands still is reached after two thirds of `motionTime`.
    void InitCurve(Transform& target, Transform& mover, float targetHeight, float midway, float midHeight,
                   float motionTime, OwnedDelegate<void()> onFinished = {});
    void Reset() { *this = {}; }
    /// True while the move goes on. It ends within half a metre, without a target or out of time, and tells that first.
    bool MoveTargetOnCurve(float step);
    bool ValidCurve() const { return m_valid; }
    /// The place on the arc after a part of the motion time.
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
