#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/base/NodeEffects.h"
#include "assets/pools/Loan.h"
#include "battle/ActorFacts.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/match/football/FootBallComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/queries/RayQueries.h"
#include "core/events/Subscriptions.h"
#include "engine/render/LineRenderer.h"
#include "ui/framework/visibility/Visibility.h"

namespace Quillory {
namespace {

using namespace PbProtocol;

struct FootBallEffectsNodeAttribute : ActionNodeAttribute {
    /// The first effect stays on the ground below the ball, the second goes with it.
    std::string SpecilPath, SpecilPath2;
    /// An object with a line renderer, and the greatest length of its line; 0 for any.
    std::string LinePath;
    int32_t LightLineMaxDis = 0;
    Vector3 offSet{0, -0.17f, 0};
    float footballRadius = 0.18f;
    FIELDS(FootBallEffectsNodeAttribute, SpecilPath, SpecilPath2, LinePath, LightLineMaxDis, offSet, footballRadius)
};

/// In the ball's own tree: marks a ball that nobody holds, draws a line of light below one in the air, and hides it
/// from a goal to the next round.
class FootBallEffectsNode final : public ActionNode<EActionNodeType_FootBallEffecsNode, FootBallEffectsNodeAttribute> {
    void OnStart(GameEntity& ball) override {
        if (!ball.renderTransformComponent()) return;
        lineRenderObj = LentObject(attribute().LinePath);
        if (!lineRenderObj.Get()) return Debug::LogError("lineRenderObject的Path错误");
        lineRenderer = lineRenderObj->GetComponent<LineRenderer>();
        if (!lineRenderer) return Debug::LogError("物体上无LineRender组件");
        lineRenderer->SetEnabled(false);
        effectGO = HoldEffect(attribute().SpecilPath, ball, PositionOf(ball));
        if (effectGO) effectGO2 = HoldEffect(attribute().SpecilPath2, ball, PositionOf(ball));
        if (!effectGO2) return;
        Attach(effectGO, ball);
        Attach(effectGO2, ball);

        football = ball.footballComponent();
        ShowBall(true);
        mEvents.Listen(Quillory_ECS_UI_FootBallHolderChange, {this, [this](const Event&) { PutOnGround(); }});
        mEvents.Listen(Quillory_ECS_UI_FootBallGoal, {this, [this](const Event&) { ShowBall(false); }});
        mEvents.Listen(Quillory_ECS_UI_FootBallRoundStart, {this, [this](const Event&) { ShowBall(true); }});
    }

    void OnTick(GameEntity& ball) override {
        if (!football) return;
        const bool isFree = football->curPlayerIndex == 0;
        if (football->isMove || (isFree && !football->isGround)) UpdateLightLine(PositionOf(ball));
        else if (lineRenderer) lineRenderer->SetEnabled(false);

        const bool isMarked = football->isMove || (isFree && football->canCatch);
        ShowEffect(effectGO, isMarked);
        ShowEffect(effectGO2, isMarked);
        if (football->canCatch) football->preFootballCamp = football->curFootballCamp;
    }

    void OnStop() override {
        mEvents.Clear();
        // Its model goes back to the pool as it came.
        if (football) ShowBall(true);
        effectGO.Remove();
        effectGO2.Remove();
        if (lineRenderer) lineRenderer->SetEnabled(false);
        lineRenderer = nullptr;
        lineRenderObj = {};
        football = nullptr;
    }

    void Attach(const EffectHandle& effect, const GameEntity& ball) const {
        EffectCtrl* ctrl = effect.Ctrl();
        if (!ctrl) return;
        ctrl->followTransform = ball.renderTransformComponent()->GetRoot();
        ctrl->followPosition = ctrl->followRotation = true;
        ctrl->offset = attribute().offSet;
    }

    static void ShowEffect(const EffectHandle& effect, bool shown) {
        SceneObject* object = effect.Get();
        if (!object || (shown && GetActiveByLocal(*object))) return;
        SetActiveByLocal(*object, shown);
        EffectCtrl* ctrl = effect.Ctrl();
        if (!ctrl) return;
        if (shown) ctrl->Init("", true);
        ctrl->followPosition = shown;
    }

    void UpdateLightLine(const Vector3& place) {
        RaycastHit ground;
        football->isGround = IsOnGrounded(place, ground);
        if (EffectCtrl* mark = effectGO.Ctrl()) {
            mark->followGround = !football->isGround && ground.collider;
            mark->GroundY = ground.point.y;
        }
        if (!lineRenderer) return;
        lineRenderer->SetEnabled(!football->isGround && ground.collider);
        const auto longest = static_cast<float>(attribute().LightLineMaxDis);
        const bool isCut = longest != 0 && Distance(ground.point, place) > longest;
        lineRenderer->positions = {ground.point, isCut ? ground.point + Vector3::Up() * longest : place};
    }

    void PutOnGround() {
        auto* place = entity ? entity->transformComponent() : nullptr;
        if (!place || !football || football->isMove || football->curPlayerIndex != 0) return;
        const Vector3 lift = Vector3::Up() * attribute().footballRadius;
        RaycastHit ground;
        if (IsOnGrounded(place->GetPosition() - lift, ground) || !ground.collider) return;
        place->SetPosition(ground.point + lift);
        football->isGround = true;
    }

    void ShowBall(bool shown) const {
        const auto* model = entity ? entity->renderTransformComponent() : nullptr;
        if (model && model->ModelNode) model->ModelNode->Object().SetActive(shown);
        if (SceneObject* line = lineRenderObj.Get()) line->SetActive(shown);
    }

    EffectHandle effectGO, effectGO2;
    LentObject lineRenderObj;
    Ref<LineRenderer> lineRenderer;
    /// Once all is set up.
    Ref<FootBallComponent> football;
    Subscriptions mEvents;
};

}  // namespace

REGISTER_NODE(FootBallEffectsNode)

}  // namespace Quillory
