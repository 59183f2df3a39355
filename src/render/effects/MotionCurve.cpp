/*
 * Moves an object along two cubic Bézier curves that meet at a middle waypoint. `InitCurve` sets
 * up the arc, then each `MoveTargetOnCurve` first lets `CheckTarget` adapt it to the target and
 * then places the mover by elapsed time.
 */
#include "render/effects/MotionCurve.h"

#include "core/profiling/ProfilerFactory.h"

namespace Quillory {

void MotionCurve::InitCurve(Transform& target, Transform& mover, float targetHeight, float midway, float midHeight,
                            float motionTime, OwnedDelegate<void()> onFinished) {
    // Also drops the callback of an unfinished movement, without calling it.
    Reset();
    m_curveMover = &mover;
    m_target = &target;
    m_targetPos = target.Position();
    m_targetHeight = targetHeight;
    m_motionTime = motionTime;
    const Vector3 from = mover.Position(), to = m_targetPos + Vector3::Up() * targetHeight;
    m_Waypoints = {from, from + (to - from) * Clamp01(midway) + Vector3::Up() * midHeight, to};
    UpdateControlPoints();
    OnCurveFinished = std::move(onFinished);
    m_valid = true;
}

void MotionCurve::UpdateControlPoints() {
    // The two halves of the arc join smoothly if 2a + b = k0 + 2 k1 and 2a + 7b = 8 k1 + k2.
    const auto& [k0, k1, k2] = m_Waypoints;
    // For waypoints at 0, 1 and 2 on a line, `b` is 4/3 and `a` 1/3; the second control points
    // become 2/3 and 5/3.
    const Vector3 b = k1 + (k2 - k0) / 6, a = (k0 + k1 * 2 - b) / 2;
    m_ControlPoints1 = {a, b};
    m_ControlPoints2 = {k1 * 2 - b, (k2 + b) / 2};
}

Vector3 MotionCurve::EvaluatePosition(float part) const {
    // This is three times `part`, limited to 2: 0.5 gives 1.5, the middle of the second curve. At
    // 2, `i` stays 1 and `t` is 1, which yields the last waypoint.
    const float position = Clamp01(3 * part / MaxPos) * MaxPos;
    const size_t i = position < 1 ? 0 : 1;
    const float t = position - float(i), s = 1 - t;
    return m_Waypoints[i] * (s * s * s) + m_ControlPoints1[i] * (3 * s * s * t) +
           m_ControlPoints2[i] * (3 * s * t * t) + m_Waypoints[i + 1] * (t * t * t);
}

bool MotionCurve::CheckTarget() {
    constexpr float kNear = 0.5f;
    if (!m_target) return false;
    const Vector3 end = m_target->Position() + Vector3::Up() * m_targetHeight;
    if ((m_curveMover->Position() - end).Length() < kNear) return false;
    if ((m_target->Position() - m_targetPos).Length() > kNear) {
        // The start and middle waypoints stay, and the elapsed time runs on.
        m_targetPos = m_Waypoints[2] = end;
        UpdateControlPoints();
    }
    return true;
}

bool MotionCurve::MoveTargetOnCurve(float step) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("MotionCurve.MoveTargetOnCurve");
    // Skips `Finish`, so the callback isn't called here. A motion time of 0 would be a divisor
    // below.
    if (!m_curveMover || m_motionTime == 0) return false;
    if (!CheckTarget()) return Finish();
    m_elapsedTime += step;
    const float part = m_elapsedTime / m_motionTime;
    m_curveMover->SetPosition(EvaluatePosition(part));
    return part < 1 || Finish();
}

bool MotionCurve::Finish() {
    // Must precede the callback, because a movement started there sets it to true again.
    m_valid = false;
    // Clear the callback before calling it, because it may start a new movement.
    std::exchange(OnCurveFinished, {})();
    return false;
}

}  // namespace Quillory
