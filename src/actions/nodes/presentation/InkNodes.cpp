#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/base/NodeEffects.h"
#include "actions/nodes/presentation/EffectsNodeAttribute.h"
#include "battle/ActorFacts.h"
#include "battle/BattleFacts.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/match/SceneComponent.h"
#include "battle/match/loading/ActionPreload.h"
#include "battle/queries/RayQueries.h"
#include "render/paint/SplatManager.h"

namespace Quillory {

// Ink is seen from the local player: state 1 of the grid and channel 0 of the effects are those of his camp.

namespace {

using namespace PbProtocol;

/// 0 where there is no ground.
float InkFloorBelow(const Vector3& point) {
    RaycastHit ground;
    IsOnGrounded(point, ground);
    return ground.point.y;
}

struct SplatInkActionNodeAttribute : ActionNodeAttribute {
    /// In cells of the grid, with the middle one.
    int32_t radius = 0;
    /// It paints, or else clears.
    bool bAdd = false;
    /// Not read, like the last.
    float fRemoveEffectDelayTime = 0;
    std::string splatParticleResPath, splatRemoveEffectResPath;

    FIELDS(SplatInkActionNodeAttribute, radius, bAdd, fRemoveEffectDelayTime, splatParticleResPath,
           splatRemoveEffectResPath)
};

/// Paints or clears the ground at the action's position. A paint's splash stays until a clear of the same action.
class SplatInkActionNode final : public ActionNode<EActionNodeType_SplatInkActionNode, SplatInkActionNodeAttribute>,
                                 public IPreloading {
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
        actionContext->splatGO = HoldEffect(record.splatParticleResPath, actor, point, brush).Get();
    }
};

/// Shows an effect in the colour of the camp's ink while it runs. Ends as an `EffectsNode` does.
class SplatInklEffectsNode final : public ActionNode<EActionNodeType_SplatInkEffectsNode, EffectsNodeAttribute>,
                                   public IPreloading {
    std::string Info() const override { return Format("添加特效{0}", attribute().SpecilPath); }

    void Preload(ActionPreload& load) const override { load.Objects(attribute().SpecilPath); }

    void OnStart(GameEntity& actor) override {
        const auto& record = attribute();
        const int32_t channel = entityCamp == 0 ? -1 : GetInkChannelByCamp(entityCamp);
        ReleaseEffect(mEffect);
        mEffect = HoldEffect(record.SpecilPath, actor, actionContext->actionPosition, {channel, true, record.scale.x});
        disabled = !mEffect;
        if (disabled) return;
        Transform& effect = mEffect.Get()->GetTransform();
        effect.SetLocalScale(record.scale == Vector3() ? Vector3::One() : record.scale);
        if (!record.bOther) Place(actor, effect);
    }

    void Place(const GameEntity& actor, Transform& effect) const {
        if (attribute().bCameraPos) return PlaceAtCamera(effect);
        const auto* shown = actor.renderTransformComponent();
        if (!attribute().bRefreshPos) {
            effect.SetPositionAndRotation(PositionOf(actor), shown ? shown->GetRotation() : Quaternion());
        } else if (EffectCtrl* ctrl = mEffect.Ctrl(); ctrl && shown) {
            ctrl->followTransform = shown->GetRoot();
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
