#include "actions/nodes/base/ActionNode.h"
#include "actions/runner/ActionV2Component.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/SceneHelpers.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/ActorGroupComponent.h"
#include "battle/match/SceneComponent.h"
#include "battle/movement/TransformComponent.h"
#include "engine/base/Format.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

/// Makes the actor visible through walls or, if `wanted` is false, restores its normal look. Does nothing if the actor
/// already looks that way.
void ShowThroughWalls(const GameEntity& actor, bool wanted, const Vector4& color) {
    auto* visual = actor.renderTransformComponent();
    if (!visual || visual->shaderIsChange == wanted || visual->GetCharacterMaterial().empty()) return;
    visual->shaderIsChange = wanted;
    for (const auto& material : visual->GetCharacterMaterial()) {
        if (!wanted) {
            RestoreShader(material.Get());
        } else if (material) {
            ReplaceShader(material.Get(), GetCharacterShader(/*xRay=*/true));
            material->SetVector("_XRayColor", color);
        }
    }
}

/// Turns the camera's occlusion culling on or off. Returns false if there is no camera.
bool SetOcclusionCulling(bool culls) {
    Camera* camera = MainCamera();
    if (camera) camera->useOcclusionCulling = culls;
    return camera != nullptr;
}

/// `None` works like `All`.
enum class XRayTarget { None, Enemy, Friend, All };

struct XRayNodeAttribute : ActionNodeAttribute {
    XRayTarget xRayTarget = XRayTarget::Enemy;
    float range = 50;
    Vector4 Color{1, 1, 1, 1};
    FIELDS(XRayNodeAttribute, xRayTarget, range, Color)
};

/// Makes players and summoned copies of players visible through walls while they are near the actor. The node ignores
/// its duration, so another node of the tree must end the action.
class XRayNode final : public ActionNode<EActionNodeType_XRayNode, XRayNodeAttribute> {
    std::string Info() const override {
        constexpr const char* kNames[] = {"None", "Enemy", "Friend", "All"};
        const auto target = static_cast<size_t>(attribute().xRayTarget);
        return Format("透视目标类型{0}", target < std::size(kNames) ? kNames[target] : "");
    }

    void OnStart(GameEntity&) override {
        // With occlusion culling, the camera wouldn't draw actors behind a wall.
        if (SetOcclusionCulling(false)) Refresh(/*on=*/true);
        else Skip();
    }

    void OnUpdate() override {
        if (Time::Now() - timeMark > 1) Refresh(/*on=*/true);
    }

    void OnStop() override {
        Refresh(/*on=*/false);
        SetOcclusionCulling(true);
    }

    /// If `on` is true, shows the targets that are in range, and no longer those that have left it. Otherwise, restores
    /// the normal look of all targets.
    void Refresh(bool on) {
        timeMark = Time::Now();
        const auto* group = GetSceneComponent<ActorGroupComponent>();
        const bool hasPosition = entity && entity->transformComponent();
        if (!group || (on && !hasPosition)) return;
        for (const auto& [index, known] : group->actors) {
            const GameEntity* other = FindEntity(index);
            if (other && IsTarget(*other)) ShowThroughWalls(*other, on && IsInRange(*other), attribute().Color);
        }
    }

    bool IsTarget(const GameEntity& other) const {
        const int32_t type = ActorTypeOf(other);
        const bool isPlayerOrCopy = type == EActorType_Role || type == EActorType_SummonRole;
        if (!isPlayerOrCopy) return false;
        const bool isEnemy = other.actorDataComponent()->IsEnemy;
        switch (attribute().xRayTarget) {
            case XRayTarget::Enemy: return isEnemy;
            case XRayTarget::Friend: return !isEnemy;
            default: return true;
        }
    }

    bool IsInRange(const GameEntity& other) const {
        return !other.transformComponent() || Distance(PositionOf(*entity), PositionOf(other)) <= attribute().range;
    }

    /// Time of the last refresh. While the node runs, there is one per second.
    double timeMark = 0;
};

struct XRaySelfNodeAttribute : ActionNodeAttribute {
    Vector4 Color{1, 1, 1, 1};
    FIELDS(XRaySelfNodeAttribute, Color)
};

/// Makes the actor visible through walls, unless it is the local player or a monster. If the action runs several times
/// on the actor, this lasts until the last run ends.
class XRaySelfNode final : public ActionNode<EActionNodeType_XRaySelfNode, XRaySelfNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        const bool isExcluded = actor.isLocalPlayer() || actor.HasComponent<TagMonsterTypeComponent>();
        // With occlusion culling, the camera wouldn't draw the actor behind a wall.
        if (isExcluded || !SetOcclusionCulling(false)) Skip();
    }

    void OnTick(GameEntity& actor) override { ShowThroughWalls(actor, true, attribute().Color); }

    void OnEnd(GameEntity& actor) override {
        if (RunsAgain(actor)) return;
        ShowThroughWalls(actor, false, {});
        SetOcclusionCulling(true);
    }

    /// Returns whether the action is still running a second time on this actor.
    bool RunsAgain(const GameEntity& actor) const {
        const auto* actions = actor.actionV2Component();
        if (!actions || !actionContext) return false;
        return std::ranges::any_of(
            actions->GetRuningActionBTsByActionId(actionContext->actionID),
            [&](const auto& tree) { return actionContext != &tree->actionContext && !tree->isStop(); });
    }
};

}  // namespace

REGISTER_NODE(XRayNode)
REGISTER_NODE(XRaySelfNode)

}  // namespace Quillory
