#include "actions/nodes/base/ActionNode.h"
#include "actions/runner/ActionV2Component.h"
#include "battle/BattleHelpers.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/ai/AIContextComponent.h"
#include "battle/ai/AgentComponent.h"
#include "battle/crowd/AIMassAgentComponent.h"
#include "battle/movement/LocalControlComponent.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/movement/input/InputComponent.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/WeaponReloadComponent.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

/// Sets whether the actor can move, and use its buttons and weapon.
void SetAbleToAct(const GameEntity& actor, bool able) {
    if (auto* control = actor.localControlComponent()) control->Moveable = control->Controllable = able;
    if (auto* weapon = actor.weaponComponent()) weapon->SetEnabled(able);
}

struct DizzyNodeAttribute : ActionNodeAttribute {
    /// Not used.
    float value = 0;

    FIELDS(DizzyNodeAttribute, value)
};

/// Freezes the actor, and stops its AI and its other actions. The node ends in its first tick, but the actor stays
/// frozen until a `RecoverNode` runs.
class DizzyNode final : public ActionNode<EActionNodeType_DizzyNode, DizzyNodeAttribute> {
    /// Freezes the actor, and stops its AI and its other actions.
    void OnStart(GameEntity& actor) override {
        SetAbleToAct(actor, false);
        if (auto* weapon = actor.weaponComponent()) weapon->isTrigger = false;
        Halt(actor);

        if (auto* actions = actor.actionV2Component()) {
            actions->ForEachTree([this](ActionBehaviourTree& tree) {
                const bool isThisAction = actionContext == &tree.actionContext;
                if (!isThisAction) tree.Stop(EInterruptType_Force);
            });
        }

        // Stopping an action may have destroyed the actor.
        if (!ActorExists()) return;
        // Do this again: if one of the stopped actions was a stun or a push, its end has let the actor act.
        SetAbleToAct(actor, false);
        DisableAI(actor);
    }

    void OnTick(GameEntity&) override { Succeed(); }

    /// Stops the actor. Until a `RecoverNode` turns gravity on again, it also hangs in the air.
    static void Halt(const GameEntity& actor) {
        if (auto* body = actor.rigibodyComponent()) {
            body->SetVelocity({});
            body->SetGravity(false);
        }
        if (auto* velocity = actor.velocityComponent()) {
            velocity->SetBase_velocity({});
            // An actor that isn't allowed to move only continues a jump while it rises. So without the vertical part of
            // its velocity, it stops.
            const Vector3 jump = velocity->Add_velocity();
            velocity->SetAdd_velocity({jump.x, 0, jump.z});
        }
    }

    static void DisableAI(const GameEntity& actor) {
        if (auto* bot = actor.agentComponent()) {
            bot->isDisableAILogic = true;
            if (bot->agent) bot->agent->isStopped = true;
            // Only with this value does `ChangeToNavMesh` start the stopped agent again.
            bot->isOnNavMesh = false;
        }
        if (auto* monster = actor.aiMassAgentComponent()) monster->Halt();
        if (auto* context = AIContextOf(actor)) context->ClearContext();
    }
};

struct RecoverNodeAttribute : ActionNodeAttribute {
    /// Not used.
    bool IsAppear = true, IsAppear_Recover = true;

    FIELDS(RecoverNodeAttribute, IsAppear, IsAppear_Recover)
};

/// Shows a hidden actor, and lets a frozen actor move and use its buttons and weapon again. Doesn't restart a bot's AI:
/// `RigibodySystem` does that when the bot stands on the ground.
class RecoverNode final : public ActionNode<EActionNodeType_RecoverNode, RecoverNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        if (auto* actions = actor.actionV2Component()) actions->stuns.clear();
        SetAbleToAct(actor, true);
        RecoverBody(actor);
        RecoverWeapon(actor);
        // Resume auto battle. Nothing else does this for the local player.
        if (auto* agent = actor.agentComponent(); agent && actor.isLocalPlayer()) agent->isDisableAILogic = false;
        if (auto* transform = actor.transformComponent()) Show(transform->GetRoot());
        if (auto* visual = actor.renderTransformComponent()) Show(visual->GetRoot());
    }

    void OnTick(GameEntity&) override { Succeed(); }

    /// Restores the usual settings of the actor's body, which depend on the sync mode (see docs/movement.md).
    static void RecoverBody(const GameEntity& actor) {
        auto* body = actor.rigibodyComponent();
        const bool isControlledHere = actor.HasComponent<LocalControlComponent>();
        if (isControlledHere && IsLocalPlayerSimulatedByServer(actor)) {
            // The player may have been frozen during a skill movement. Let them walk normally again.
            if (actor.inputComponent()) actor.inputComponent()->MoveType = PbProtocol::Normal;
            if (body) body->ActiveActionId = ESAT_Normal;
        }
        if (!body) return;

        // A `RigidbodyNode` may have left the actor hanging in the air.
        body->noGravityLock = false;
        // The physics engine moves neither bots nor players in the new sync mode, except while a bot is being pushed.
        // The bot then needs gravity. Actors controlled by other clients never do, because their positions are sent.
        body->SetGravity(isControlledHere);
        body->SetKinematic(actor.isAI() || IsNewSyncMode());
    }

    static void RecoverWeapon(const GameEntity& actor) {
        if (auto* weapon = actor.weaponComponent()) weapon->Recover();
        if (auto* reload = actor.weaponReloadComponent()) reload->SetIsReloading(false);
    }

    static void Show(Transform* root) {
        if (root) root->Object().SetActive(true);
    }
};

/// Stuns the actor while the node runs.
class DizzynessNode final : public ActionNode<EActionNodeType_DizzynessNode> {
    void OnStart(GameEntity& actor) override {
        actor.actionV2Component()->stuns.push_back(this);
        SetAbleToAct(actor, false);
    }

    // The actor stays stunned while another of these nodes is running. Death actions usually contain one, too.
    void OnEnd(GameEntity& actor) override {
        auto* actions = actor.actionV2Component();
        if (actions) std::erase(actions->stuns, this);
        if (!actions || !actions->IsStunned()) SetAbleToAct(actor, true);
    }
};

/// Suppresses the actor's hurt animation while the node runs, even if something else enables the animation again.
class ForbidHurtAnimationNode final : public ActionNode<EActionNodeType_ForbidHurtAnimationNode> {
    void OnTick(GameEntity& actor) override { Allow(actor, false); }
    void OnEnd(GameEntity& actor) override { Allow(actor, true); }

    static void Allow(const GameEntity& actor, bool allowed) {
        if (auto* animator = actor.animatorComponent()) animator->SetHurtAnimation(allowed);
    }
};

}  // namespace

REGISTER_NODE(DizzyNode)
REGISTER_NODE(RecoverNode)
REGISTER_NODE(DizzynessNode)
REGISTER_NODE(ForbidHurtAnimationNode)

}  // namespace Quillory
