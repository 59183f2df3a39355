/*
 * Takes a monster through a fall, from leaving an edge until it can move on. `StartFalling`
 * launches a `ParabolaComponent` and leaves the state `Start`. From then on,
 * `AIAgentFallingSystem` advances `Status` in fixed steps: through `FallEnd`, `Lying` and `GetUp`
 * for monsters animated by a shader, or directly to `Finish` for others. `Finish` is handled one
 * step later, when the logic model takes over the visible position and the component is removed.
 * `OnFinish` leads to the same end from a ragdoll.
 */
#include "battle/actors/ragdoll/PVE2MonsterFallingComponent.h"

#include "battle/ActorHelpers.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/animation/MeshAnimatorComponent.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/ragdoll/RagdollComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/pve/PVE2Damage.h"
#include "battle/weapons/grenades/ParabolaComponent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/ragdoll/Ragdoll.h"
#include "engine/time/Time.h"

namespace Quillory {

// Compares heights only, with a sign: if `MonsterFallHeight` were 3, a monster at y = 10 would
// qualify for a player at y = 7, but not for one at y = 8 or above the monster.
bool PVE2MonsterFallingComponent::DirectPath(const Vector3& playerPos) const {
    return Status == MonsterFallingStatus::Start &&
           PositionOf(*GetEntity()).y - playerPos.y >= PVE2GamePlayConstant::Get().MonsterFallHeight;
}

// Changes the status even without an animator. The states that wait for a clip then end at their
// next update, because `Plays` returns false.
void PVE2MonsterFallingComponent::Enter(MonsterFallingStatus status, const char* clip) {
    Status = status;
    if (auto* animator = GetEntity()->meshAnimatorComponent()) animator->Play(clip);
}

bool PVE2MonsterFallingComponent::Plays(const char* clip) const {
    const auto* animator = GetEntity()->meshAnimatorComponent();
    return animator && animator->IsInFirstLoop(clip);
}

void PVE2MonsterFallingComponent::StartFalling() {
    GameEntity& monster = *GetEntity();
    // A dead monster keeps its status and gets no flight.
    if (PVE2GamePlayUtils::IsEntityDead(&monster)) return;
    const PVE2GamePlayConstant& pve = PVE2GamePlayConstant::Get();
    const auto* visual = monster.renderTransformComponent();
    if (auto* flight = monster.AddComponent<ParabolaComponent>()) {
        // The flight starts at the entity's position, but in the direction in which the visible
        // model faces.
        flight->SetPhysicSim(PositionOf(monster), visual ? visual->GetForward() : Vector3::Forward(),
                             pve.MonsterFallForce, pve.MonsterFallMass);
    }
    // "Fake", because the fall isn't simulated by a ragdoll. The monster only plays a clip during the flight.
    Enter(MonsterFallingStatus::FakeFalling, PVE2GamePlayConstant::MeshAnimFall_1);
    // `OnFallEndUpdate` stores the actual time.
    m_fLyingStartTime = 0;
}

void PVE2MonsterFallingComponent::OnFakeFallUpdate(bool endsOnLanding) {
    const auto* flight = GetEntity()->parabolaComponent();
    // A missing flight counts as a landing, so the monster can't get stuck in this state.
    const bool isInAir = flight && !flight->m_bEnd;
    if (isInAir) return;
    GetEntity()->RemoveComponent<ParabolaComponent>();
    // No clip is needed here, because the next step removes the component.
    if (endsOnLanding) Status = MonsterFallingStatus::Finish;
    else Enter(MonsterFallingStatus::FallEnd, PVE2GamePlayConstant::MeshAnimFallEnd_1);
}

void PVE2MonsterFallingComponent::OnFallEndUpdate() {
    if (Plays(PVE2GamePlayConstant::MeshAnimFallEnd_1)) return;
    Enter(MonsterFallingStatus::Lying, PVE2GamePlayConstant::MeshAnimLyingLoop_1);
    // Has to be set on entering `Lying`. With the 0 from `StartFalling`, the monster would get up
    // at once as soon as the battle's clock exceeds the lying time.
    m_fLyingStartTime = Time::FixedNow();
}

void PVE2MonsterFallingComponent::OnLyingLoopUpdate() {
    // Uses the same clock as `OnFallEndUpdate`. If the monster lies down at 20 s and the loop time
    // is 2, it gets up in the first step at 22 s or later.
    if (Time::FixedNow() - m_fLyingStartTime >= PVE2GamePlayConstant::Get().MeshAnimLyingLoopTime)
        Enter(MonsterFallingStatus::GetUp, PVE2GamePlayConstant::MeshAnimGetUp_1);
}

void PVE2MonsterFallingComponent::OnFakeFallGetUpUpdate() {
    if (!Plays(PVE2GamePlayConstant::MeshAnimGetUp_1)) Status = MonsterFallingStatus::Finish;
}

// Moves the invisible logic model exactly to the visible one, so that the monster continues from there.
void PVE2MonsterFallingComponent::OnFakeFallEnd() {
    auto* transform = GetEntity()->transformComponent();
    const auto* visual = GetEntity()->renderTransformComponent();
    // Without a root, `GetPosition` returns the zero vector, which would send the monster to the
    // origin.
    if (!transform || !visual || !visual->GetRoot()) return;
    transform->SetPosition(visual->GetPosition());
    transform->SetLerpTime(0);
}

void PVE2MonsterFallingComponent::OnFinish() {
    // Set this before the early return below, so that the fall also ends if there is no ragdoll
    // body.
    Status = MonsterFallingStatus::Finish;
    const auto* ragdoll = GetEntity()->ragdollComponent();
    const Transform* body = ragdoll && ragdoll->Controller() ? ragdoll->Controller()->TargetRoot() : nullptr;
    if (!body) return;
    // Both models get the same pose, so the visible one has no distance to catch up when it
    // follows the entity again.
    const Vector3 position = body->Position();
    const Quaternion rotation = body->Rotation();
    if (auto* transform = GetEntity()->transformComponent()) {
        transform->SetPosition(position);
        transform->SetRotation(rotation);
    }
    if (auto* visual = GetEntity()->renderTransformComponent()) {
        // Show the model again, in the place of the ragdoll.
        visual->RestoreFromOutScreen();
        // `RestoreFromOutScreen` moves the model to the scene's origin, so the pose must be set
        // afterwards. Otherwise, `OnFakeFallEnd` would copy the origin to the entity in the next
        // step.
        visual->SetPosition(position);
        visual->SetRotation(rotation);
    }
}

/// Advances the falls of monsters that have left the edge. Until then, their agents move them.
class AIAgentFallingSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    AIAgentFallingSystem() : CommonSystem(Matcher::AllOf<IdComponent, PVE2MonsterFallingComponent>()) {}

    // Each monster makes at most one change of state per step.
    void FixedExecute() override {
        for (GameEntity& monster : GetEntities()) HandleEntityFalling(monster);
    }

private:
    static void HandleEntityFalling(GameEntity& monster) {
        // Only monsters that are animated by a shader lie on the ground and get up. For others, the fall ends when they
        // land.
        const bool getsUp = PVE2GamePlayConstant::Get().MonsterUseShaderAnimator;
        PVE2MonsterFallingComponent& falling = *monster.monsterFallingComponent();
        switch (falling.Status) {
            // "Fake", because the fall isn't simulated by a ragdoll.
            case MonsterFallingStatus::FakeFalling: return falling.OnFakeFallUpdate(/*endsOnLanding=*/!getsUp);
            case MonsterFallingStatus::FallEnd: return falling.OnFallEndUpdate();
            case MonsterFallingStatus::Lying: return falling.OnLyingLoopUpdate();
            case MonsterFallingStatus::GetUp:
                if (getsUp) falling.OnFakeFallGetUpUpdate();
                return;
            case MonsterFallingStatus::Finish:
                // Must come before the removal, after which `falling` can't be used any more.
                falling.OnFakeFallEnd();
                return monster.RemoveComponent<PVE2MonsterFallingComponent>();
            // `Start` ends up here: the monster waits until `StartFalling` is called.
            default: return;
        }
    }
};

REGISTER_ENTITY_COMPONENT(PVE2MonsterFallingComponent)
REGISTER_SYSTEM(AIAgentFallingSystem)

}  // namespace Quillory
