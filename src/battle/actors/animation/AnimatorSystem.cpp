#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/animation/WalkBlend.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/ExoskeletonComponent.h"
#include "core/events/Subscriptions.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/math/Random.h"
#include "engine/time/Time.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

namespace {

constexpr AnimatorId kIdleRest = "IdleRest";

}  // namespace

/// Updates actors' walk, landing and idle animations from their movement. Pauses all animations while the battle is
/// paused.
class AnimatorSystem final : public CommonSystem<GameEntity>, public ISetupSystem, public IExecuteSystem {
public:
    AnimatorSystem()
        : CommonSystem(Matcher::AllOf<AnimatorComponent, StateComponent, RigibodyComponent, TransformComponent,
                                      RenderTransformComponent>()) {}

    void SetUp() override { mEvents.Listen(Quillory_ECS_UI_FightGamePause, Bind<&AnimatorSystem::PauseAll>(this)); }

    void Execute() override {
        for (GameEntity& entity : GetEntities()) {
            AnimatorComponent& body = *entity.animatorComponent();
            if (!body.actorAnimator || !body.actorAnimator->IsInitialized()) continue;
            const auto* frame = entity.exoskeletonComponent();
            Animator* exoskeleton = frame ? frame->animatorController.Get() : nullptr;
            const int32_t type = entity.actorDataComponent() ? entity.actorDataComponent()->actorType : 0;
            SetActorAnimator(entity, type, exoskeleton);
            if (type == PbProtocol::EActorType_Role) IdleRest(body, exoskeleton);
        }
    }

private:
    void PauseAll(const Event& event) {
        if (!event.evtParam) return;
        for (GameEntity& entity : GetEntities()) entity.animatorComponent()->PauseAnimator(event.evtParam->bParam);
    }

    /// Tells the animators in which direction the actor walks. In the air, the actor stands still.
    static void SetActorAnimator(const GameEntity& entity, int32_t type, Animator* exoskeleton) {
        AnimatorComponent& body = *entity.animatorComponent();
        Vector2 walk;
        const bool canWalk = !body.needGround || entity.stateComponent()->HaveState(State::OnGrounded);
        if (canWalk) {
            const bool isMonster = type >= PbProtocol::EActorType_Monster && type <= PbProtocol::EActorType_Boss;
            if (!isMonster && body.needland) {
                body.needland = false;
                Land(body, exoskeleton);
            }
            walk = WalkBlend(entity.rigibodyComponent()->moveDir, entity.transformComponent()->GetForward());
        }
        // An actor that walks backwards plays the same animations in reverse, so left and right are swapped.
        for (Animator* animator : {body.actorAnimator.Get(), exoskeleton}) {
            if (!animator) continue;
            animator->SetFloat(AnimatorComponent::ANIMATOR_AXIS_X, walk.y < -0.1f ? -walk.x : walk.x);
            animator->SetFloat(AnimatorComponent::ANIMATOR_AXIS_Z, walk.y);
            animator->SetFloat(AnimatorComponent::ANIMATOR_MoveScale, walk.y > -0.1f ? 1.0f : -1.0f);
        }
    }

    static void Land(AnimatorComponent& body, Animator* exoskeleton) {
        constexpr int32_t kLanded = 2;
        body.Play("jump03", 0);
        body.SetInteger("Jump", kLanded);
        if (!exoskeleton) return;
        exoskeleton->Play("jump03", 0);
        exoskeleton->SetInteger("Jump", kLanded);
    }

    /// Lets players fidget who have done nothing for a while.
    static void IdleRest(AnimatorComponent& body, Animator* exoskeleton) {
        constexpr float kStill = 0.0001f;
        if (body.IdleRestMax <= 0 || body.GetLayerCount() <= 2) return;
        const bool isStanding = std::abs(body.GetFloat(AnimatorComponent::ANIMATOR_AXIS_X)) < kStill &&
                                std::abs(body.GetFloat(AnimatorComponent::ANIMATOR_AXIS_Z)) < kStill;
        const bool handsFree =
            body.GetIsCurrentAnimation("NoAnimation", 1) && body.GetIsCurrentAnimation("NoAnimation", 2);
        const bool isBusy = !isStanding || !handsFree;
        if (isBusy || !body.GetIsCurrentAnimation("idle", 0)) {
            if (isBusy) SetIdleRest(body, isStanding ? exoskeleton : nullptr, 0);
            body.isResting = false;
            body.timeMark = 0;
        } else if (body.isResting) {
            return;
        } else if (body.timeMark == 0) {
            SetIdleRest(body, exoskeleton, 0);
            body.timeMark = Time::Now() + body.IdleDelay;
        } else if (Time::Now() > body.timeMark) {
            body.timeMark = 0;
            body.isResting = true;
            SetIdleRest(body, exoskeleton, Random::Range(1, body.IdleRestMax));
        }
    }

    /// Selects an idle animation by its number; 0 for none.
    static void SetIdleRest(AnimatorComponent& body, Animator* exoskeleton, int32_t rest) {
        const bool isUnchanged = rest == 0 && body.isZero;
        body.isZero = rest == 0;
        if (isUnchanged) return;
        body.SetInteger(kIdleRest, rest);
        if (exoskeleton) exoskeleton->SetInteger(kIdleRest, rest);
    }

    Subscriptions mEvents;
};

REGISTER_SYSTEM(AnimatorSystem)

}  // namespace Quillory
