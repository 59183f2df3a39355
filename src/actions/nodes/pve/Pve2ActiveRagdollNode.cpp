#include "actions/nodes/base/ActionNode.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/ragdoll/RagdollComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/combat/damage/LocalDamageInfoComponent.h"
#include "battle/crowd/PVE2MassActionComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/pve/PVE2GamePlayUtils.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {
namespace {

using namespace PbProtocol;

enum class RagdollNodeType { PunchBack = 0, ProcedureDeath = 1 };

/// See `DeathFlight` for most of these parameters.
struct Pve2ActiveRagdollNodeAttribute : ActionNodeAttribute {
    RagdollNodeType eNodeType = RagdollNodeType::PunchBack;
    float ragdollDuration = 0.5f, ragdollUnPin = 0;
    /// Only used by `PunchBack`.
    float ragdollImpulse = 1, ragdollResetBlendTime = 0.1f;
    /// Only used by `ProcedureDeath`.
    float fadeOutPinWeightSpeed = 5, fadeOutMuscleWeightSpeed = 5, deadMuscleWeight = 0.3f;
    float deadSinkDistance = 1, deadSinkTime = 0.8f;
    /// Not used, like all fields below.
    float punchBackDistance = 0.5f, deathBlendTime = 0.2f, deadFlyGravity = -9.8f, deadFlyAngle = 65;
    int32_t deadFlyStep = 0;
    std::string deathAnimationName;
    FIELDS(Pve2ActiveRagdollNodeAttribute, eNodeType, ragdollImpulse, ragdollDuration, punchBackDistance,
           ragdollResetBlendTime, ragdollUnPin, deathAnimationName, deathBlendTime, fadeOutPinWeightSpeed,
           fadeOutMuscleWeightSpeed, deadMuscleWeight, deadFlyGravity, deadSinkDistance, deadSinkTime, deadFlyStep,
           deadFlyAngle)
};

/// Shows a monster's knockback or death, using a ragdoll if possible, otherwise an animation.
class Pve2ActiveRagdollNode final
    : public ActionNode<EActionNodeType_Pve2ActiveRagdollNode, Pve2ActiveRagdollNodeAttribute> {
    std::string Info() const override { return "激活布娃娃模拟"; }

    /// Shows the knockback or the death of the monster.
    void OnStart(GameEntity& monster) override {
        const GameEntity* player = LocalPlayer();
        if (!player || !player->transformComponent()) return Succeed();

        // From here on, only a knockback with a ragdoll ends the node. In all other cases, the node runs until its
        // duration has passed.
        const Vector3 hitDirection = actionContext ? actionContext->actionDirection : Vector3();
        if (attribute().eNodeType == RagdollNodeType::PunchBack) return PunchBack(monster, hitDirection);
        if (attribute().eNodeType != RagdollNodeType::ProcedureDeath) return;

        // If the direction of the hit is unknown, throw the monster upwards and away from the player.
        const Vector3 away = (PositionOf(monster) - PositionOf(*player)).Normalized();
        const bool isDirectionKnown = hitDirection != Vector3();
        const bool isThrown = Fling(monster, isDirectionKnown ? hitDirection : (away + Vector3::Up()).Normalized());
        if (!isThrown) PlayDeathAnimation(monster);
    }

    /// Pushes the monster back. If this activates its ragdoll, the node ends.
    void PunchBack(const GameEntity& monster, const Vector3& direction) {
        const auto* row = monster.actorDataComponent() ? monster.actorDataComponent()->profileData : nullptr;
        if (!row || !row->can_be_punch_back) return;
        if (auto* ragdoll = monster.ragdollComponent()) {
            const auto& record = attribute();
            ragdoll->ActivePunchbackRagdoll(direction, record.ragdollImpulse, record.ragdollDuration,
                                            record.ragdollUnPin, record.ragdollResetBlendTime);
            const bool isRagdollActive = ragdoll->State() != RagdollState::None;
            if (isRagdollActive) return Succeed();
        }

        // Without a ragdoll, move the monster back and play an animation.
        auto* transform = monster.transformComponent();
        if (!transform) return;
        transform->SetPosition(PVE2GamePlayUtils::GetPunchBackPos(monster, direction, row->punch_back_distance));
        transform->SetLerpTime(Time::FixedDeltaTime());
        if (auto* animator = monster.animatorComponent()) animator->SetTrigger(PVE2GamePlayConstant::MeshAnimHurt_1);
    }

    /// Throws the dead monster as a ragdoll. Returns false if the bullet that has killed it doesn't allow this, or if
    /// no ragdoll is available.
    bool Fling(const GameEntity& monster, const Vector3& direction) const {
        const BulletInfosData* bullet = LastBullet(monster);
        if (bullet && !bullet->enable_deadfly) return false;

        // The shadow disappears even if no ragdoll is available.
        auto* visual = monster.renderTransformComponent();
        if (visual) visual->HideShadowPlane();

        auto* ragdoll = monster.ragdollComponent();
        const auto* transform = monster.transformComponent();
        const bool isAvailable = ragdoll && transform && ragdoll->State() == RagdollState::None;
        if (!isAvailable || !ragdoll->SetUp(transform->GetPosition(), transform->GetRotation())) return false;
        // From now on, the ragdoll is visible instead of the monster's own model.
        if (visual) visual->HideOffScreen();

        constexpr float kDefaultImpulse = 1000;
        Throw(*ragdoll, direction, bullet ? static_cast<float>(bullet->deadragdoll_impulse) : kDefaultImpulse);
        // Crowd monsters flinch when they are hit. The ragdoll ends this.
        if (auto* crowd = GetSceneComponent<PVE2MassActionComponent>()) crowd->RemoveHitEffectMonster(monster);
        return true;
    }

    /// Returns the bullet that has hit the monster last. Null if it is unknown.
    static const BulletInfosData* LastBullet(const GameEntity& monster) {
        const auto* hits = monster.GetComponent<LocalDamageInfoComponent>();
        const int32_t bulletId = hits ? hits->GetLastBulletId() : 0;
        return bulletId >= 1 ? Tables().GetBulletInfosDataByID(bulletId) : nullptr;
    }

    void Throw(RagdollComponent& ragdoll, const Vector3& direction, float impulse) const {
        const auto& record = attribute();
        ragdoll.ActiveDeathRagdoll({.direction = direction,
                                    .impulse = impulse,
                                    .duration = record.ragdollDuration,
                                    .unpin = record.ragdollUnPin,
                                    .pinFadeSpeed = record.fadeOutPinWeightSpeed,
                                    .muscleFadeSpeed = record.fadeOutMuscleWeightSpeed,
                                    .deadMuscleWeight = record.deadMuscleWeight,
                                    .sinkTime = record.deadSinkTime,
                                    .sinkDistance = record.deadSinkDistance});
    }

    static void PlayDeathAnimation(const GameEntity& monster) {
        if (auto* animator = monster.animatorComponent()) animator->SetInteger("Dead", 1);

        // Monsters of the crowd have baked animations, which don't react to "Dead". These monsters just disappear.
        auto* visual = monster.renderTransformComponent();
        if (visual && monster.HasComponent<MeshAnimatorComponent>()) visual->SetActive(false);
    }
};

}  // namespace

REGISTER_NODE(Pve2ActiveRagdollNode)

}  // namespace Quillory
