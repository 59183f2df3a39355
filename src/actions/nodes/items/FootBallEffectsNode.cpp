#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/base/NodeEffects.h"
#include "assets/pools/PoolHandle.h"
#include "battle/ActorHelpers.h"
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
    /// Asset path of the effect on the ground below the ball.
    std::string SpecilPath;
    /// Asset path of the effect on the ball itself.
    std::string SpecilPath2;
    /// Asset path of an object template with a `LineRenderer`.
    std::string LinePath;
    /// Maximum length of the line in metres; 0 for no limit.
    int32_t LightLineMaxDis = 0;
    Vector3 offSet{0, -0.17f, 0};
    float footballRadius = 0.18f;
    FIELDS(FootBallEffectsNodeAttribute, SpecilPath, SpecilPath2, LinePath, LightLineMaxDis, offSet, footballRadius)
};

/// Runs on the ball. Marks it while nobody has it, draws a line to the ground while it is in the air, and hides it
/// between a goal and the next round.
class FootBallEffectsNode final : public ActionNode<EActionNodeType_FootBallEffecsNode, FootBallEffectsNodeAttribute> {
    /// Creates the line and the effects that mark the ball, and listens to the events that change them.
    void OnStart(GameEntity& ball) override {
        if (!ball.renderTransformComponent()) return;
        lineRenderObj = PooledObject(attribute().LinePath);
        if (!lineRenderObj.Get()) return Debug::LogError("lineRenderObject的Path错误");
        lineRenderer = lineRenderObj->GetComponent<LineRenderer>();
        if (!lineRenderer) return Debug::LogError("物体上无LineRender组件");
        lineRenderer->SetEnabled(false);

        // One effect marks the ground below the ball, the other the ball itself. If the quality settings prevent one of
        // them from being created, `football` stays null, which disables all other functions of this node.
        effectGO = SpawnEffect(attribute().SpecilPath, ball, PositionOf(ball));
        if (effectGO) effectGO2 = SpawnEffect(attribute().SpecilPath2, ball, PositionOf(ball));
        if (!effectGO2) return;
        Attach(effectGO, ball);
        Attach(effectGO2, ball);
        football = ball.footballComponent();

        ShowBall(true);
        mEvents.Listen(Quillory_ECS_UI_FootBallHolderChange, {this, [this](const Event&) { PutOnGround(); }});
        mEvents.Listen(Quillory_ECS_UI_FootBallGoal, {this, [this](const Event&) { ShowBall(false); }});
        mEvents.Listen(Quillory_ECS_UI_FootBallRoundStart, {this, [this](const Event&) { ShowBall(true); }});
    }

    /// While the ball is in the air, draws a line from the ball to the ground. Also shows two effects that mark the
    /// ball while players can catch it.
    void OnTick(GameEntity& ball) override {
        if (!football) return;

        // The player who kicked the ball can still be its holder while it flies.
        const bool isKicked = football->isMove;
        const bool isFree = football->curPlayerIndex == 0;
        const bool isInAir = isKicked || (isFree && !football->isGround);
        if (isInAir) UpdateLightLine(PositionOf(ball));
        else if (lineRenderer) lineRenderer->SetEnabled(false);

        const bool isMarked = isKicked || (isFree && football->canCatch);
        ShowEffect(effectGO, isMarked);
        ShowEffect(effectGO2, isMarked);

        // `preFootballCamp` is only kept up to date. Nothing on this client reads it.
        if (football->canCatch) football->preFootballCamp = football->curFootballCamp;
    }

    void OnStop() override {
        mEvents.Clear();
        // Show the ball again before its model returns to the pool, because the next user needs it visible.
        if (football) ShowBall(true);
        Release(effectGO);
        Release(effectGO2);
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
        if (!object) return;
        const bool isAlreadyShown = shown && GetActiveByLocal(*object);
        if (isAlreadyShown) return;

        // An effect is hidden by moving it out of view. It must then stop following the ball, or it would come back.
        SetActiveByLocal(*object, shown);
        EffectCtrl* ctrl = effect.Ctrl();
        if (!ctrl) return;
        if (shown) ctrl->Play();
        ctrl->followPosition = shown;
    }

    static void Release(EffectHandle& effect) {
        // The effect returns to a pool. If it were still marked as hidden, its next user couldn't hide it.
        if (SceneObject* object = effect.Get()) SetActiveByLocal(*object, true);
        effect.Remove();
    }

    /// Updates the line between the ball and the ground below it, and the effect on the ground. Hides the line if the
    /// ball has landed.
    void UpdateLightLine(const Vector3& position) {
        RaycastHit ground;
        football->isGround = IsOnGrounded(position, ground);
        const bool isAboveGround = !football->isGround && ground.collider;
        if (EffectCtrl* mark = effectGO.Ctrl()) {
            mark->followGround = isAboveGround;
            mark->GroundY = ground.point.y;
        }

        if (!lineRenderer) return;
        lineRenderer->SetEnabled(isAboveGround);
        const auto maxLength = static_cast<float>(attribute().LightLineMaxDis);
        const bool hasMaximum = maxLength != 0;
        const bool isTooLong = hasMaximum && Distance(ground.point, position) > maxLength;
        // The line marks the place below the ball. If it is too long, shorten it at the top.
        const Vector3 upperEnd = isTooLong ? ground.point + Vector3::Up() * maxLength : position;
        lineRenderer->positions = {ground.point, upperEnd};
    }

    /// Called when the ball's holder has changed. If the ball was dropped above the ground, places it on the ground.
    void PutOnGround() {
        auto* transform = entity ? entity->transformComponent() : nullptr;
        if (!transform || !football) return;
        const bool isDropped = !football->isMove && football->curPlayerIndex == 0;
        if (!isDropped) return;

        const Vector3 fromGroundToCentre = Vector3::Up() * attribute().footballRadius;
        const Vector3 lowestPoint = transform->GetPosition() - fromGroundToCentre;
        // `ground` receives the ground below the ball, even if the ball doesn't touch it.
        RaycastHit ground;
        const bool isOnGround = IsOnGrounded(lowestPoint, ground);
        if (isOnGround || !ground.collider) return;
        transform->SetPosition(ground.point + fromGroundToCentre);
        football->isGround = true;
    }

    void ShowBall(bool shown) const {
        const auto* model = entity ? entity->renderTransformComponent() : nullptr;
        if (model && model->ModelNode) model->ModelNode->Object().SetActive(shown);
        if (SceneObject* line = lineRenderObj.Get()) line->SetActive(shown);
    }

    /// The effects on the ground below the ball, and on the ball itself.
    EffectHandle effectGO, effectGO2;
    PooledObject lineRenderObj;
    Ref<LineRenderer> lineRenderer;
    /// The ball's component. Null until the effects are set up.
    Ref<FootBallComponent> football;
    Subscriptions mEvents;
};

}  // namespace

REGISTER_NODE(FootBallEffectsNode)

}  // namespace Quillory
