#include "actions/nodes/base/ActionNode.h"
#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/weapons/ExoskeletonComponent.h"
#include "engine/base/Format.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

enum class AnimationParam { Bool, Trigger, Play, Int };

/// A command that sets an animator's parameter or plays one of its states.
struct AnimatorCommand {
    AnimationParam type;
    AnimatorId name;
    int32_t layer = -1;
    bool flag = false;
    int32_t number = 0;

    /// `Target` is an `Animator` or an `AnimatorComponent`.
    template <class Target>
    void ApplyTo(Target& animator) const {
        switch (type) {
            case AnimationParam::Bool: return animator.SetBool(name, flag);
            case AnimationParam::Trigger: return animator.SetTrigger(name);
            case AnimationParam::Play: return animator.Play(name, layer);
            case AnimationParam::Int: return animator.SetInteger(name, number);
        }
    }
};

struct AnimationNodeAttribute : ActionNodeAttribute {
    bool isExoskeleton = false;
    /// Name of an animator parameter or, if `animParam` is `Play`, of an animation state.
    std::string animName;
    AnimationParam animParam = AnimationParam::Bool;
    int32_t layer = -1;
    bool animBoolValue = true;
    int32_t animIntValue = 0;
    /// Whether to apply the fields that end in `_Revert` when the node ends. If false, only a `Bool` parameter is
    /// restored.
    bool isAutoRevert = false;
    std::string animName_Revert;
    AnimationParam animParam_Revert = AnimationParam::Bool;
    int32_t layer_Revert = -1;
    bool animBoolValue_Revert = true;
    int32_t animIntValue_Revert = 0;
    /// For monsters: whether to set the animator parameter `animName` not only for the exoskeleton, but also for the
    /// body. Only useful with `isExoskeleton`.
    bool isSetWeaponAnimation = false;
    /// Whether `isAutoRevert` only applies to interruptions.
    bool isRevertOnlyBreak = false;
    FIELDS(AnimationNodeAttribute, isExoskeleton, animName, animParam, layer, animBoolValue, animIntValue, isAutoRevert,
           animName_Revert, animParam_Revert, layer_Revert, animBoolValue_Revert, animIntValue_Revert,
           isSetWeaponAnimation, isRevertOnlyBreak)
};

/// Sets a parameter or plays a state in the animator of the actor's body or exoskeleton.
class AnimationNode final : public ActionNode<EActionNodeType_AnimationNode, AnimationNodeAttribute> {
    /// Sets the animator's parameter or plays its state, and remembers the old value of a `Bool`.
    void OnStart(GameEntity& actor) override {
        const auto& record = attribute();
        const AnimatorCommand command{.type = record.animParam,
                                      .name = record.animName,
                                      .layer = record.layer,
                                      .flag = record.animBoolValue,
                                      .number = record.animIntValue};
        WithAnimator(actor, [&](auto& animator) {
            oldBoolValue = animator.GetBool(command.name);
            command.ApplyTo(animator);
            // Despite its name, this option is about the bodies of monsters.
            if (record.isSetWeaponAnimation) ApplyToMonsterBody(actor, command);
        });
    }

    /// Applies the settings whose names end with `_Revert`. If they aren't used, restores the old value of a `Bool`.
    void OnEnd(GameEntity& actor) override {
        const auto& record = attribute();
        const bool usesRevertFields = record.isAutoRevert && (WasInterrupted() || !record.isRevertOnlyBreak);
        WithAnimator(actor, [&](auto& animator) {
            if (usesRevertFields) {
                const AnimatorCommand command{.type = record.animParam_Revert,
                                              .name = record.animName_Revert,
                                              .layer = record.layer_Revert,
                                              .flag = record.animBoolValue_Revert,
                                              .number = record.animIntValue_Revert};
                command.ApplyTo(animator);
            } else if (record.animParam == AnimationParam::Bool) {
                // Even without `isAutoRevert`, restore the old value. It is only known for this type. If the parameter
                // already had the node's value, don't set it: another node may have set it, and reset it since then.
                const bool hasChangedValue = oldBoolValue != record.animBoolValue;
                if (hasChangedValue) animator.SetBool(record.animName, oldBoolValue);
            }
        });
    }

    /// Calls `use` with the animator that the node controls: the `AnimatorComponent` for the actor's body, or the
    /// `Animator` of its exoskeleton. Does nothing if there is none.
    template <class Use>
    void WithAnimator(const GameEntity& actor, Use&& use) const {
        if (!attribute().isExoskeleton) {
            if (auto* body = actor.animatorComponent()) use(*body);
        } else if (const auto* armour = actor.exoskeletonComponent(); armour && armour->animatorController) {
            use(*armour->animatorController);
        }
    }

    /// Also sets the parameter for the body, if the actor is a monster. Doesn't play states.
    static void ApplyToMonsterBody(const GameEntity& actor, const AnimatorCommand& command) {
        if (ActorTypeOf(actor) != EActorType_Monster || command.type == AnimationParam::Play) return;
        if (auto* body = actor.animatorComponent()) command.ApplyTo(*body);
    }

    /// Value of the parameter `animName` before the node changed it. Only used if that is a `Bool` parameter.
    bool oldBoolValue = false;
};

struct AnimationComponentNodeAttribute : ActionNodeAttribute {
    bool needGround = true;
    FIELDS(AnimationComponentNodeAttribute, needGround)
};

/// Sets whether the walking animation only plays on the ground. When the node ends, it switches this setting back.
class AnimationComponentNode final
    : public ActionNode<EActionNodeType_AnimationComponentNode, AnimationComponentNodeAttribute> {
    std::string Info() const override {
        return Format("设置动画是否只能在地面播放{0}", attribute().needGround ? "True" : "False");
    }

    void OnStart(GameEntity& actor) override { Set(actor, attribute().needGround); }
    void OnEnd(GameEntity& actor) override { Set(actor, !attribute().needGround); }

    static void Set(const GameEntity& actor, bool needGround) {
        if (auto* animator = actor.animatorComponent()) animator->needGround = needGround;
    }
};

struct ChangeAcNodeAttribute : ActionNodeAttribute {
    /// Asset path of a template whose animator has the new controller. "{0}" is replaced with the ID of the actor's
    /// avatar.
    std::string acPath;
    bool isRevert = true;
    FIELDS(ChangeAcNodeAttribute, acPath, isRevert)
};

/// Replaces the controller of the actor's own animator, and does so again if a reconnect restores the old one. If the
/// actor is shown with another model, that model's animations don't change.
class ChangeAcNode final : public ActionNode<EActionNodeType_ChangeAcNode, ChangeAcNodeAttribute> {
    using Controller = std::shared_ptr<const AnimatorController>;

    void OnStart(GameEntity& actor) override {
        if (!actor.animatorComponent()) return Skip();
        lastAc = ControllerOf(actor);
        if (attribute().acPath.empty()) return;
        Swap(actor);
    }

    void OnTick(GameEntity& actor) override {
        if (!nowAC || !lastAc || !GetFightGame()->isReconnect) return;
        const Controller current = ControllerOf(actor);
        const bool isOldOneRestored = current && current->name == lastAc->name;
        if (isOldOneRestored) Swap(actor);
    }

    void OnStop() override {
        const Controller oldController = std::exchange(lastAc, nullptr);
        const Controller newController = std::exchange(nowAC, nullptr);
        auto* animator = entity ? entity->animatorComponent() : nullptr;
        if (!animator) return;

        // Don't undo the change if something else has replaced the controller in the meantime.
        const bool isStillInUse = newController && ControllerOf(*entity) == newController;
        if (attribute().isRevert && isStillInUse) animator->ChangeAnimatorController(oldController);
        if (HasState(*entity, State::Dead)) animator->SetInteger("Dead", 1);
    }

    /// Replaces the controller with the one at `acPath`.
    void Swap(const GameEntity& actor) {
        const auto* data = actor.actorDataComponent();
        const std::string avatar = data && data->profileData ? data->profileData->avatarId : "";
        actor.animatorComponent()->ChangeAnimatorController(Format(attribute().acPath, avatar));
        nowAC = ControllerOf(actor);
    }

    static Controller ControllerOf(const GameEntity& actor) {
        const auto* animator = actor.animatorComponent();
        return animator ? animator->GetAnimatorController() : nullptr;
    }

    /// The controllers before and after the change.
    Controller lastAc, nowAC;
};

}  // namespace

REGISTER_NODE(AnimationNode)
REGISTER_NODE(AnimationComponentNode)
REGISTER_NODE(ChangeAcNode)

}  // namespace Quillory
