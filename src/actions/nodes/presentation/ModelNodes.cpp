#include "actions/nodes/base/ActionNode.h"
#include "assets/pools/PoolHandle.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/model/NodeAttachments.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/events/ActorEvents.h"
#include "battle/match/loading/ActionPreload.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/TransformComponent.h"
#include "core/events/RaiseEvent.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

struct ChangeRenderSizeNodeAttribute : ActionNodeAttribute {
    float size = 1.5f;
    bool isRevert = true;
    FIELDS(ChangeRenderSizeNodeAttribute, size, isRevert)
};

/// Scales the actor. If several of these nodes are running, the most recently started one sets the size, and the last
/// one to end resets it to 1.
class ChangeRenderSizeNode final : public ActionNode<EActionNodeType_ChangeRenderSize, ChangeRenderSizeNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        if (!Resize(actor, attribute().size)) return Skip();
        ++actor.renderTransformComponent()->changeRenderSizeNum;
    }

    void OnEnd(GameEntity& actor) override {
        auto* visual = actor.renderTransformComponent();
        if (visual && --visual->changeRenderSizeNum < 1 && attribute().isRevert) Resize(actor, 1);
    }

    /// Scales the actor's visible model, and the invisible model that has its colliders. Returns false if one of them
    /// doesn't exist.
    static bool Resize(const GameEntity& actor, float size) {
        const auto* visual = actor.renderTransformComponent();
        const auto* transform = actor.transformComponent();
        if (!visual || !transform || !visual->GetRoot() || !transform->GetRoot()) return false;
        transform->GetRoot()->SetLocalScale(Vector3::One() * size);
        visual->GetRoot()->SetLocalScale(Vector3::One() * size);
        return true;
    }
};

struct ChangeRenderTransformNodeAttribute : ActionNodeAttribute {
    std::string Path;
    FIELDS(ChangeRenderTransformNodeAttribute, Path)
};

/// Shows another model instead of the actor's own. If that model has an animator, it also replaces the actor's
/// animator. If several of these nodes are running, the most recently started one determines the model.
class ChangeRenderTransformNode final
    : public ActionNode<EActionNodeType_ChangeRenderTransformNode, ChangeRenderTransformNodeAttribute>,
      public IPreloadable {
    void Preload(ActionPreload& load) const override { load.Objects(attribute().Path); }

    void OnStart(GameEntity& actor) override {
        auto* visual = actor.renderTransformComponent();
        if (visual && visual->ModelNode && !attribute().Path.empty()) variant = PooledObject(attribute().Path);
        if (!variant) return Succeed();

        Transform* parent = visual->ChangeRendererNode ? visual->ChangeRendererNode.Get() : visual->GetRoot();
        variant->GetTransform().SetParent(parent);
        variant->GetTransform().SetLocalPose({}, {}, Vector3::One());
        visual->disguises.emplace_back(variant.Get());
        ShowLastDisguise(actor, *visual);
    }

    void OnStop() override {
        if (auto* visual = entity ? entity->renderTransformComponent() : nullptr) {
            std::erase(visual->disguises, variant.Get());
            ShowLastDisguise(*entity, *visual);
        }
        if (!variant) return;
        // A later disguise or a change of the actor's own model may have hidden this one.
        variant->SetActive(true);
        variant->GetTransform().SetParent(nullptr, /*keepWorld=*/false);
        variant = {};
    }

    /// If the actor is disguised, shows only the last disguise, and lets its animator play the actor's animations.
    /// Otherwise, the actor's own animator plays them.
    static void ShowLastDisguise(const GameEntity& actor, const RenderTransformComponent& visual) {
        const auto& disguises = visual.disguises;
        SceneObject* shown = disguises.empty() ? nullptr : disguises.back().Get();
        if (visual.ModelNode) ShowModelNode(*visual.ModelNode, visual.FootBallNode.Get(), /*shown=*/!shown);
        for (const auto& model : disguises) {
            if (model) model->SetActive(model == shown);
        }
        if (auto* animators = actor.animatorComponent())
            animators->SetStandIn(shown ? shown->GetComponentInChildren<Animator>() : nullptr);

        // This state marks an actor that is shown with another model.
        auto* states = actor.stateComponent();
        if (states && shown) states->AddState(State::Shift);
        else if (states) states->RemoveState(State::Shift);
    }

    /// The model that is shown instead of the actor's own.
    PooledObject variant;
};

struct SetRenderEnableNodeAttribute : ActionNodeAttribute {
    /// Whether the actor blinks.
    bool cycle = false;
    /// While the actor blinks: milliseconds until it is shown or hidden again.
    float interval = 0;
    /// Whether the node enables the renderers. If false, it disables them. If the actor blinks, the renderers are also
    /// set to this state when the blinking ends.
    bool enable = false;
    FIELDS(SetRenderEnableNodeAttribute, cycle, interval, enable)
};

/// Enables or disables all of the actor's renderers, or makes the actor blink.
class SetRenderEnableNode final : public ActionNode<EActionNodeType_SetRenderEnableNode, SetRenderEnableNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        auto* visual = actor.renderTransformComponent();
        if (!visual || !visual->GetRoot()) return Skip();
        const auto found = visual->GetRoot()->Object().GetComponentsInChildren<Renderer>();
        renderers.assign(found.begin(), found.end());
        visual->switchedRenderers = renderers;
        Switch(attribute().enable);
    }

    void OnTick(GameEntity&) override {
        if (!attribute().cycle || renderers.empty()) return Succeed();
        if (Time::Now() - _lastTime < attribute().interval / 1000) return;
        // Switch to the configured state and to its opposite in turn.
        Switch(_flag ? attribute().enable : !attribute().enable);
        _flag = !_flag;
    }

    void OnStop() override {
        if (attribute().cycle) Switch(attribute().enable);
        renderers.clear();
    }

    void Switch(bool on) {
        _lastTime = Time::Now();
        for (const auto& renderer : renderers) {
            if (renderer) renderer->SetEnabled(on);
        }
    }

    std::vector<Ref<Renderer>> renderers;
    double _lastTime = 0;
    /// While the actor blinks: whether the next switch is to the configured state. Not reset between runs.
    bool _flag = false;
};

struct AppearNodeAttribute : ActionNodeAttribute {
    bool IsAppear = true;
    /// Whether to undo the change when the node ends. Because the node ends immediately, `IsAppear` then has the
    /// reverse effect: true hides the actor, and false shows it.
    bool IsAppear_Recover = true;
    FIELDS(AppearNodeAttribute, IsAppear, IsAppear_Recover)
};

/// Shows or hides the actor's body, its weapon, and the information above its head.
class AppearNode final : public ActionNode<EActionNodeType_AppearNode, AppearNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        Show(actor, attribute().IsAppear);
        Succeed();
    }

    void OnEnd(GameEntity& actor) override {
        if (attribute().IsAppear_Recover) Show(actor, !attribute().IsAppear);
    }

    static void Show(const GameEntity& actor, bool shown) {
        if (auto* visual = actor.renderTransformComponent()) visual->SetActive(shown);
    }
};

struct ChangeActorColliderNodeAttribute : ActionNodeAttribute {
    float sizeScale = 1;
    Vector3 centerOffset;
    FIELDS(ChangeActorColliderNodeAttribute, sizeScale, centerOffset)
};

/// Resizes and moves the actor's capsule, and adjusts the height of the bars above the actor's head.
class ChangeActorColliderNode final
    : public ActionNode<EActionNodeType_ChangeActorColliderNode, ChangeActorColliderNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        if (actor.rigibodyComponent()) Change(actor, /*sign=*/1);
        else Skip();
    }

    void OnEnd(GameEntity& actor) override {
        if (actor.rigibodyComponent()) Change(actor, /*sign=*/-1);
    }

    /// Applies the change if `sign` is 1, and undoes it if `sign` is -1.
    void Change(GameEntity& actor, float sign) const {
        // The bars always rise by this many metres more than the capsule.
        constexpr float kExtraRise = 0.2f;
        actor.rigibodyComponent()->ChangeActorColliderSize(sign * attribute().sizeScale,
                                                           sign * attribute().centerOffset);
        RaiseEvent(PlayerSizeChangeEvent{.actor = &actor, .rise = sign * (attribute().centerOffset.y + kExtraRise)});
    }
};

}  // namespace

REGISTER_NODE(ChangeRenderSizeNode)
REGISTER_NODE(ChangeRenderTransformNode)
REGISTER_NODE(SetRenderEnableNode)
REGISTER_NODE(AppearNode)
REGISTER_NODE(ChangeActorColliderNode)

}  // namespace Quillory
