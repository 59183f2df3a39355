#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/base/NodeEffects.h"
#include "actions/nodes/presentation/EffectsNodeAttribute.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/match/SceneComponent.h"
#include "battle/match/loading/ActionPreload.h"
#include "battle/queries/RayQueries.h"
#include "render/paint/SplatManager.h"

namespace Quillory {

// Ink states and channels are relative to the local player: state 1 of the grid and channel 0 of the effects belong to
// the player's camp.

namespace {

using namespace PbProtocol;

/// Returns the height of the ground below a point; 0 if there is none.
float InkFloorBelow(const Vector3& point) {
    RaycastHit ground;
    IsOnGrounded(point, ground);
    return ground.point.y;
}

struct SplatInkActionNodeAttribute : ActionNodeAttribute {
    /// Radius in grid cells, including the centre cell.
    int32_t radius = 0;
    /// Whether to add ink instead of removing it.
    bool bAdd = false;
    /// Not used.
    float fRemoveEffectDelayTime = 0;
    /// Asset path of the effect that is shown where ink was added.
    std::string splatParticleResPath;
    /// Not used.
    std::string splatRemoveEffectResPath;

    FIELDS(SplatInkActionNodeAttribute, radius, bAdd, fRemoveEffectDelayTime, splatParticleResPath,
           splatRemoveEffectResPath)
};

/// Adds or removes ink on the ground below `actionPosition`. When adding ink, also shows an effect there, which stays
/// until the same action removes ink.
class SplatInkActionNode final : public ActionNode<EActionNodeType_SplatInkActionNode, SplatInkActionNodeAttribute>,
                                 public IPreloadable {
    std::string Info() const override {
        return Format(attribute().bAdd ? "在半径[{0}]格内涂上墨水" : "清理半径[{0}]格内的墨水", attribute().radius);
    }

    void Preload(ActionPreload& load) const override { load.Objects(attribute().splatParticleResPath); }

    void OnStart(GameEntity& actor) override {
        SplatManager* ink = SplatManager::Instance();
        if (!ink) return;
        const auto& record = attribute();
        Vector3 point = actionContext->actionPosition;
        point.y = actionContext->groundHeight = InkFloorBelow(point);
        if (!record.bAdd) {
            ink->PaintLogicPos(point, record.radius, No_Ink);
            EffectHandle splash(record.splatParticleResPath, std::exchange(actionContext->splatGO, nullptr).Get());
            return ReleaseEffect(splash);
        }
        ink->PaintLogicPos(point, record.radius, GetPlayerCamp() == entityCamp ? Ink_Channel_1 : Ink_Channel_2);
        const EffectInk brush{GetInkChannelByCamp(entityCamp), false, static_cast<float>(record.radius) - 1};
        actionContext->splatGO = SpawnEffect(record.splatParticleResPath, actor, point, brush).Get();
    }
};

/// Shows an effect in the camp's ink colour while the node runs. If the effect can't be shown, the node ends
/// immediately. A node without a duration ends when its effect ends.
class SplatInklEffectsNode final : public ActionNode<EActionNodeType_SplatInkEffectsNode, EffectsNodeAttribute>,
                                   public IPreloadable {
    std::string Info() const override { return Format("添加特效{0}", attribute().SpecilPath); }

    void Preload(ActionPreload& load) const override { load.Objects(attribute().SpecilPath); }

    void OnStart(GameEntity& actor) override {
        const auto& record = attribute();
        const int32_t channel = entityCamp == 0 ? -1 : GetInkChannelByCamp(entityCamp);
        ReleaseEffect(mEffect);
        mEffect = SpawnEffect(record.SpecilPath, actor, actionContext->actionPosition, {channel, true, record.scale.x});
        disabled = !mEffect;
        if (disabled) return;
        Transform& effect = mEffect.Get()->GetTransform();
        effect.SetLocalScale(record.scale == Vector3() ? Vector3::One() : record.scale);
        if (!record.bOther) Place(actor, effect);
    }

    void Place(const GameEntity& actor, Transform& effect) const {
        if (attribute().bCameraPos) return PlaceAtCamera(effect);
        const auto* visual = actor.renderTransformComponent();
        if (!attribute().bRefreshPos) {
            effect.SetPositionAndRotation(PositionOf(actor), visual ? visual->GetRotation() : Quaternion());
        } else if (EffectCtrl* ctrl = mEffect.Ctrl(); ctrl && visual) {
            ctrl->followTransform = visual->GetRoot();
            ctrl->followPosition = ctrl->followRotation = true;
        }
    }

    static void PlaceAtCamera(Transform& effect) {
        constexpr float kAhead = 2;
        const Camera* camera = MainCamera();
        if (!camera) return;
        const Transform& eye = camera->GetTransform();
        effect.SetPositionAndRotation(eye.Position() + eye.Forward() * kAhead, eye.Rotation());
    }

    void OnTick(GameEntity& actor) override {
        if (!mEffect && (disabled || durationTime == 0)) End(true);
        if (!mEffect) return;
        const auto& record = attribute();
        Transform& effect = mEffect.Get()->GetTransform();
        if (record.bOther && record.bRefreshPos) effect.SetPosition(actionContext->actionPosition);
        if (record.bGetGroundPos)
            KeepOnGround(effect, record.bOther ? actionContext->actionPosition + record.posoffset : PositionOf(actor));
    }

    void KeepOnGround(Transform& effect, const Vector3& above) const {
        const float height = InkFloorBelow(above);
        if (EffectCtrl* ctrl = mEffect.Ctrl()) {
            ctrl->followGround = true;
            ctrl->GroundY = height;
            if (ctrl->followTransform) return;
        }
        effect.SetPosition({effect.Position().x, height, effect.Position().z});
    }

    void OnStop() override { ReleaseEffect(mEffect); }

    EffectHandle mEffect;
    bool disabled = false;
};

}  // namespace

REGISTER_NODE(SplatInkActionNode)
REGISTER_NODE(SplatInklEffectsNode)

}  // namespace Quillory
