#pragma once

#include <span>

#include "ecs/world/GameComponents.h"
#include "engine/base/Ref.h"
#include "engine/math/Curve.h"
#include "engine/math/Vector.h"

namespace Quillory {

class Rigidbody;

enum class ParabolaSimType { PreComputedProjectile = 0, RealTimePhysics = 1 };

/// Flies its entity: along a path that was computed before, or behind a body that the physics moves.
class ParabolaComponent final : public IComponent {
public:
    ParabolaSimType eSimType = ParabolaSimType::PreComputedProjectile;
    /// Whether the flight has ended; whoever sets it ends the flight.
    bool m_bEnd = false;
    /// Whether the flight's end removes the component, since nobody waits for it. A new path sets it back.
    bool m_bRemoveAtEnd = false;
    /// Whether the entity faces the way that it goes on a path.
    bool m_bSetForward = true;
    /// The game time at which the flight began, in seconds.
    double m_fStartTime = 0;
    /// Seconds of the path: how many pass in one of the game, where the flight is, and where it ends.
    float m_fPhaseRatio = 1, m_fRealPhase = 0, m_fEndTime = 0;

    /// Starts a flight anew through these places, each with its time in w.
    void SetCurve(std::span<const Vector4> kListBouncePos, float tPhaseRatio, float endTime);
    /// Where the path is now; near its end that ends the flight.
    Vector3 UpdateCurvePos();

    /// Launches a body of the scene's pool with the impulse `dir * force`.
    void SetPhysicSim(const Vector3& srcPos, const Vector3& dir, float force, float mass);
    /// Where the body is now; the ground, or too long a fall, ends the flight. Zero for a path.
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
