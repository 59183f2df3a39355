#include "battle/weapons/grenades/ParabolaComponent.h"

#include "battle/BattleWorld.h"
#include "battle/GameLayers.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/ragdoll/PVE2SceneRagdollPoolComponent.h"
#include "battle/queries/RayQueries.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"

namespace Quillory {

void ParabolaComponent::SetCurve(std::span<const Vector4> kListBouncePos, float tPhaseRatio, float endTime) {
    if (kListBouncePos.empty()) return;
    ResetComponent(*this);
    for (const Vector4& point : kListBouncePos) {
        m_kPosX.AddKey(point.w, point.x);
        m_kPosY.AddKey(point.w, point.y);
        m_kPosZ.AddKey(point.w, point.z);
    }
    m_fPhaseRatio = tPhaseRatio;
    m_fStartTime = Time::Now();
    m_fEndTime = endTime;
}

Vector3 ParabolaComponent::UpdateCurvePos() {
    const float phase = static_cast<float>(Time::Now() - m_fStartTime) * m_fPhaseRatio;
    m_fRealPhase = std::min(std::max(0.0f, phase), m_fEndTime);
    // Negate the comparison, so that the flight also ends if `m_fEndTime` is NaN.
    m_bEnd = !(m_fRealPhase < m_fEndTime - 0.01f);
    return {m_kPosX.Evaluate(m_fRealPhase), m_kPosY.Evaluate(m_fRealPhase), m_kPosZ.Evaluate(m_fRealPhase)};
}

void ParabolaComponent::SetPhysicSim(const Vector3& srcPos, const Vector3& dir, float force, float mass) {
    if (!m_kRigidbody) {
        SceneObject& body = need(GetSceneComponent<PVE2SceneRagdollPoolComponent>(), "pool of bodies").GetPhysxSimGO();
        body.SetActive(true);
        m_kRigidbody = body.GetComponent<Rigidbody>();
    }
    eSimType = ParabolaSimType::RealTimePhysics;
    Rigidbody& body = *m_kRigidbody;
    body.SetPosition(srcPos);
    body.SetRotation({});
    body.SetUseGravity(true);
    body.SetMass(mass);
    body.SetVelocity({});
    body.AddForce(dir * force, ForceMode::Impulse);
    m_fStartTime = Time::Now();
    m_kLastPos = srcPos;
}

/// Searches for ground through which a body may have fallen. Returns a point on it, or zero if there is none. `drop` is
/// the height by which the body has fallen in this frame.
static Vector3 GroundAbove(const Rigidbody& body, const Vector3& position, float drop) {
    // Search from above the body down to it. The search has to cover the body's last fixed step, which may be longer
    // than a frame. So search over the distance that the body covers in two frames or, if the frames are short, in
    // four.
    constexpr float kFrameAt30Fps = 0.033333335f;
    const float frame = Time::DeltaTime();
    const float frames = frame < kFrameAt30Fps ? 4 : 2;
    const float probe = std::max(drop, body.Velocity().Length() * frame * frames);
    Vector3 ground;
    CheckVerticalCollision(position + Vector3::Up() * probe, -probe, ground);
    return ground;
}

Vector3 ParabolaComponent::UpdatePhysicsSimPos() {
    if (eSimType != ParabolaSimType::RealTimePhysics) return {};
    if (!m_kRigidbody) {
        m_bEnd = true;
        return m_kLastPos;
    }
    // On this layer, the body only collides with the scenery, not with actors.
    SceneObject& object = m_kRigidbody->Object();
    if (const int layer = BattleLayers()._sceneCheck_ColliderLayer; object.Layer() != layer) object.SetLayer(layer);

    Vector3 position = m_kRigidbody->Position();
    const float drop = m_kLastPos.y - position.y;
    m_kLastPos = position;
    const bool isFalling = drop > 0;
    if (isFalling) {
        const Vector3 ground = GroundAbove(*m_kRigidbody, position, drop);
        const bool isInGround = ground != Vector3() && ground.y != position.y;
        if (isInGround) {
            OnHitGround();
            position.y = ground.y;
        }
    }
    if (Time::Now() - m_fStartTime > PVE2GamePlayConstant::Get().MonsterFallMaxTime) OnHitGround();
    return position;
}

void ParabolaComponent::OnHitGround() {
    m_bEnd = true;
    if (!m_kRigidbody) return;
    m_kRigidbody->SetVelocity({});
    m_kRigidbody->SetRotation({});
    m_kRigidbody->SetUseGravity(false);
    m_kRigidbody->Object().SetActive(false);
}

void ParabolaComponent::OnGamePause(bool paused) {
    if (m_kRigidbody && !m_bEnd) m_kRigidbody->Object().SetActive(!paused);
}

void ParabolaComponent::InternalDestroy() {
    if (!m_kRigidbody) return;
    if (auto* pool = GetSceneComponent<PVE2SceneRagdollPoolComponent>())
        pool->ReleasePhysxSimGO(m_kRigidbody->Object());
}

REGISTER_ENTITY_COMPONENT(ParabolaComponent)

}  // namespace Quillory
