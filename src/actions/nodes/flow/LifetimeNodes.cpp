#include "actions/nodes/base/ActionNode.h"
#include "actions/runner/ActionV2Component.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "engine/math/Numbers.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

/// Makes the action system destroy the actor after this tick.
void MarkForDestruction(GameEntity& actor, const ActionV2Context* context) {
    auto* actions = actor.actionV2Component();
    if (!actions) return;
    // `templateId3` is the action that removes the actor. When it ends, a monster no longer counts as playing its death
    // action.
    const auto* data = actor.actorDataComponent();
    const bool isRemovalAction =
        context && data && data->profileData && context->actionID == data->profileData->templateId3;
    if (isRemovalAction) actions->EndMonsterDeadAction();
    actions->DestroyEntity();
}

struct DestroyEntityNodeAttribute : ActionNodeAttribute {
    /// Delay in milliseconds. If less than 1, the actor is destroyed immediately.
    int64_t delayExecuteTime = 0;

    FIELDS(DestroyEntityNodeAttribute, delayExecuteTime)
};

/// Destroys the actor after the delay, or at the end of the node's duration, whichever comes first. Does nothing if the
/// action is interrupted before then.
class DestroyEntityNode final : public ActionNode<EActionNodeType_DestroyEntityNode, DestroyEntityNodeAttribute> {
    void OnStart(GameEntity&) override {
        mWaited = 0;
        if (attribute().delayExecuteTime < 1) Destroy();
    }

    void OnUpdate() override {
        mWaited += ActionDeltaTime();
        const bool hasDurationPassed = !CheckDurationTime();
        if (hasDurationPassed || RoundToInt(mWaited * 1000) > attribute().delayExecuteTime) Destroy();
    }

    void Destroy() {
        if (entity) MarkForDestruction(*entity, actionContext.Get());
        Succeed();
    }

    /// Seconds since the node started.
    float mWaited = 0;
};

/// Destroys the actor when the node ends, even if the action is interrupted.
class DestroyEntityOnEndNode final : public ActionNode<EActionNodeType_DestroyEntityNode> {
    void OnEnd(GameEntity& actor) override { MarkForDestruction(actor, actionContext.Get()); }
};

class SuicideNode final : public ServerNode<EActionNodeType_SuicideNode> {};

}  // namespace

REGISTER_NODE(DestroyEntityNode)
REGISTER_NODE(DestroyEntityOnEndNode)
REGISTER_NODE(SuicideNode)

}  // namespace Quillory
