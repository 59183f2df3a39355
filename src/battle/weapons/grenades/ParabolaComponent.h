#pragma once

#include <span>

#include "ecs/world/GameComponents.h"
#include "engine/base/Ref.h"
#include "engine/math/Curve.h"
#include "engine/math/Vector.h"

namespace Quillory {

class Rigidbody;

enum class ParabolaSimType { PreComputedProjectile = 0, RealTimePhysics = 1 };

/// Moves a thrown entity, either along a path that was calculated in advance or with a rigidbody.
class ParabolaComponent final : public IComponent {
public:
    ParabolaSimType eSimType = ParabolaSimType::PreComputedProjectile;
    /// Whether the flight has ended. Can be set to end it early.
    bool m_bEnd = false;
    /// Whether the component is removed when the flight ends. `SetCurve` resets it.
    bool m_bRemoveAtEnd = false;
    /// Whether the entity faces in the direction of its flight. Ignored if a rigidbody moves the entity.
    bool m_bSetForward = true;
    /// Game time at the start of the flight, in seconds.
    double m_fStartTime = 0;
    /// For flights along a calculated path. `m_fPhaseRatio`: speed of the flight, 1 for normal speed. `m_fRealPhase`:
    /// seconds since the start of the flight, at normal speed. `m_fEndTime`: duration of the flight at normal speed.
    float m_fPhaseRatio = 1, m_fRealPhase = 0, m_fEndTime = 0;

    /// Starts a new flight through these positions, each with its time in w. `tPhaseRatio`: speed of the flight, 1 for
    /// normal speed. `endTime`: duration of the flight at normal speed, in seconds.
    void SetCurve(std::span<const Vector4> kListBouncePos, float tPhaseRatio, float endTime);
    /// Returns the current position on the path, and ends the flight when it gets to the end.
    Vector3 UpdateCurvePos();

    /// Launches a rigidbody from the scene's pool with the impulse `dir * force`.
    void SetPhysicSim(const Vector3& srcPos, const Vector3& dir, float force, float mass);
    /// Returns the position of the rigidbody, or zero if the entity follows a path. Ends the flight when the body hits
    /// the ground or has fallen for too long.
    Vector3 UpdatePhysicsSimPos();
    void OnHitGround();
    void OnGamePause(bool paused);

    void InternalDestroy() override;

private:
    Curve m_kPosX, m_kPosY, m_kPosZ;
    Ref<Rigidbody> m_kRigidbody;
    Vector3 m_kLastPos;
};

}  // namespace Quillory
