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

    /// Tells the animators in which direction the actor walks. In the air, the actor doesn't play a walking animation.
    /// `exoskeleton` is the animator of a model that some weapons attach to the body, and that moves like it. May be
    /// null.
    static void SetActorAnimator(const GameEntity& entity, int32_t type, Animator* exoskeleton) {
        AnimatorComponent& body = *entity.animatorComponent();
        Vector2 walk;
        const bool canWalk = entity.stateComponent()->HaveState(State::OnGrounded) || !body.needGround;
        if (canWalk) {
            // `needland` was set when the actor jumped or fell.
            const bool isMonster = type >= PbProtocol::EActorType_Monster && type <= PbProtocol::EActorType_Boss;
            if (body.needland && !isMonster) {
                body.needland = false;
                PlayLandingAnimation(body, exoskeleton);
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

    static void PlayLandingAnimation(AnimatorComponent& body, Animator* exoskeleton) {
        constexpr int32_t kLanded = 2;
        body.Play("jump03", 0);
        body.SetInteger("Jump", kLanded);
        if (!exoskeleton) return;
        exoskeleton->Play("jump03", 0);
        exoskeleton->SetInteger("Jump", kLanded);
    }

    /// Lets players fidget who have done nothing for a while: sets the animators' parameter "IdleRest" to the number of
    /// a random idle animation.
    static void IdleRest(AnimatorComponent& body, Animator* exoskeleton) {
        const bool hasAllLayers = body.GetLayerCount() > 2;
        if (body.IdleRestMax <= 0 || !hasAllLayers) return;

        const bool isStanding = IsStanding(body);
        const bool isBusy = !isStanding || !HasFreeHands(body);
        if (isBusy) {
            // While the player walks, the exoskeleton keeps its number.
            SetIdleRest(body, isStanding ? exoskeleton : nullptr, kNoIdleAnimation);
        }

        // If the body is playing another animation than "idle", wait until it has ended, then start to count again.
        if (isBusy || !body.GetIsCurrentAnimation("idle", 0)) {
            body.isResting = false;
            body.timeMark = 0;
            return;
        }

        const bool isAboutToStart = body.isResting;
        if (!isAboutToStart) WaitForIdleAnimation(body, exoskeleton);
    }

    static bool IsStanding(const AnimatorComponent& body) {
        constexpr float kStill = 0.0001f;
        return std::abs(body.GetFloat(AnimatorComponent::ANIMATOR_AXIS_X)) < kStill &&
               std::abs(body.GetFloat(AnimatorComponent::ANIMATOR_AXIS_Z)) < kStill;
    }

    /// Returns whether the player does nothing else, such as reloading. The first layer animates the whole body. The
    /// next two play "NoAnimation" in this case.
    static bool HasFreeHands(const AnimatorComponent& body) {
        return body.GetIsCurrentAnimation("NoAnimation", 1) && body.GetIsCurrentAnimation("NoAnimation", 2);
    }

    /// Called in each frame in which the player does nothing. After `IdleDelay` seconds, selects an idle animation.
    static void WaitForIdleAnimation(AnimatorComponent& body, Animator* exoskeleton) {
        const bool isScheduled = body.timeMark != 0;
        if (!isScheduled) {
            SetIdleRest(body, exoskeleton, kNoIdleAnimation);
            body.timeMark = Time::Now() + body.IdleDelay;
        } else if (Time::Now() > body.timeMark) {
            body.timeMark = 0;
            body.isResting = true;
            SetIdleRest(body, exoskeleton, Random::Range(1, body.IdleRestMax));
        }
    }

    static constexpr int32_t kNoIdleAnimation = 0;

    /// Selects an idle animation by its number.
    static void SetIdleRest(AnimatorComponent& body, Animator* exoskeleton, int32_t rest) {
        const bool isUnchanged = rest == kNoIdleAnimation && body.isZero;
        body.isZero = rest == kNoIdleAnimation;
        if (isUnchanged) return;
        body.SetInteger(kIdleRest, rest);
        if (exoskeleton) exoskeleton->SetInteger(kIdleRest, rest);
    }

    Subscriptions mEvents;
};

REGISTER_SYSTEM(AnimatorSystem)

}  // namespace Quillory
