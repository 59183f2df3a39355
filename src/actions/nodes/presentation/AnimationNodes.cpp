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
    void OnStart(GameEntity& actor) override {
        const auto& record = attribute();
        const AnimatorCommand command{record.animParam, record.animName, record.layer, record.animBoolValue,
                                      record.animIntValue};
        WithAnimator(actor, [&](auto& animator) {
            oldBoolValue = animator.GetBool(command.name);
            command.ApplyTo(animator);
            RepeatForMonster(actor, command);
        });
    }

    void OnEnd(GameEntity& actor) override {
        const auto& record = attribute();
        WithAnimator(actor, [&](auto& animator) {
            if (record.isAutoRevert && (WasInterrupted() || !record.isRevertOnlyBreak)) {
                AnimatorCommand{record.animParam_Revert, record.animName_Revert, record.layer_Revert,
                                record.animBoolValue_Revert, record.animIntValue_Revert}
                    .ApplyTo(animator);
            } else if (record.animParam == AnimationParam::Bool) {
                animator.SetBool(record.animName, oldBoolValue);
            }
        });
    }

    template <class Use>
    void WithAnimator(const GameEntity& actor, Use&& use) const {
        if (!attribute().isExoskeleton) {
            if (auto* body = actor.animatorComponent()) use(*body);
        } else if (const auto* armour = actor.exoskeletonComponent(); armour && armour->animatorController) {
            use(*armour->animatorController);
        }
    }

    void RepeatForMonster(const GameEntity& actor, const AnimatorCommand& command) const {
        if (!attribute().isSetWeaponAnimation || ActorTypeOf(actor) != EActorType_Monster) return;
        if (auto* body = actor.animatorComponent(); body && command.type != AnimationParam::Play)
            command.ApplyTo(*body);
    }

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

/// Replaces the controller of the actor's animator, and does so again if a reconnect restores the old one.
class ChangeAcNode final : public ActionNode<EActionNodeType_ChangeAcNode, ChangeAcNodeAttribute> {
    using Controller = std::shared_ptr<const AnimatorController>;

    void OnStart(GameEntity& actor) override {
        if (!actor.animatorComponent()) return SucceedWithoutOnStop();
        lastAc = ControllerOf(actor);
        if (attribute().acPath.empty()) return;
        Swap(actor);
    }

    void OnTick(GameEntity& actor) override {
        if (!nowAC || !lastAc || !GetFightGame()->isReconnect) return;
        const Controller present = ControllerOf(actor);
        if (present && present->name == lastAc->name) Swap(actor);
    }

    void OnStop() override {
        const Controller before = std::exchange(lastAc, nullptr), own = std::exchange(nowAC, nullptr);
        auto* animator = entity ? entity->animatorComponent() : nullptr;
        if (!animator) return;
        if (attribute().isRevert && own && ControllerOf(*entity) == own) animator->ChangeAnimatorController(before);
        if (HasState(*entity, State::Dead)) animator->SetInteger("Dead", 1);
    }

    void Swap(const GameEntity& actor) {
        const auto* data = actor.actorDataComponent();
        const std::string avatar = data && data->profileData ? data->profileData->avatarId : "";
        actor.animatorComponent()->ChangeAnimatorController(Format(attribute().acPath, avatar));
        nowAC = ControllerOf(actor);
    }

    static Controller ControllerOf(const GameEntity& actor) {
        const auto* animator = actor.animatorComponent();
        return animator && animator->actorAnimator ? animator->actorAnimator->Controller() : nullptr;
    }

    Controller lastAc, nowAC;
};

}  // namespace

REGISTER_NODE(AnimationNode)
REGISTER_NODE(AnimationComponentNode)
REGISTER_NODE(ChangeAcNode)

}  // namespace Quillory
