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
    return GroundBelow(point).point.y;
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
        Vector3 point = actionContext->actionPosition;
        point.y = InkFloorBelow(point);
        // Later nodes of the action use this height.
        actionContext->groundHeight = point.y;
        if (attribute().bAdd) AddInk(actor, *ink, point);
        else RemoveInk(*ink, point);
    }

    /// Adds ink to the ground around `point`.
    void AddInk(const GameEntity& actor, SplatManager& grid, const Vector3& point) const {
        const auto& record = attribute();
        // Store the ink in the grid, which the rules of the game use. Channel 1 is the ink of the local player's camp,
        // channel 2 that of all other camps.
        const EInkCellState state = GetPlayerCamp() == entityCamp ? Ink_Channel_1 : Ink_Channel_2;
        grid.PaintLogicPos(point, record.radius, state);

        // The effect paints the visible ink, whose channels for the same camps are 0 and 1. Unlike `radius`, the size
        // of the brush doesn't include the centre cell.
        const EffectInk brush{.nInkChannel = GetInkChannelByCamp(entityCamp),
                              .changeEffectColor = false,
                              .fSplatScale = static_cast<float>(record.radius) - 1};
        actionContext->splatGO = SpawnEffect(record.splatParticleResPath, actor, point, brush).Get();
    }

    void RemoveInk(SplatManager& grid, const Vector3& point) const {
        grid.PaintLogicPos(point, attribute().radius, No_Ink);
        // Also remove the effect of the node that added the ink.
        EffectHandle splash(attribute().splatParticleResPath, actionContext->splatGO.Get());
        actionContext->splatGO = nullptr;
        ReleaseEffect(splash);
    }
};

/// Shows an effect in the camp's ink colour while the node runs. If the effect can't be shown, the node ends
/// immediately. A node without a duration ends when its effect ends.
class SplatInklEffectsNode final : public ActionNode<EActionNodeType_SplatInkEffectsNode, EffectsNodeAttribute>,
                                   public IPreloadable {
    std::string Info() const override { return Format("添加特效{0}", attribute().SpecilPath); }

    void Preload(ActionPreload& load) const override { load.Objects(attribute().SpecilPath); }

    /// Shows the effect in the ink colour of the actor's camp.
    void OnStart(GameEntity& actor) override {
        const auto& record = attribute();
        constexpr int32_t kNoInk = -1;
        const int32_t channel = entityCamp == 0 ? kNoInk : GetInkChannelByCamp(entityCamp);
        ReleaseEffect(mEffect);
        mEffect = SpawnEffect(record.SpecilPath, actor, actionContext->actionPosition,
                              {.nInkChannel = channel, .changeEffectColor = true, .fSplatScale = record.scale.x});
        disabled = !mEffect;
        if (disabled) return;

        Transform& effect = mEffect.Get()->GetTransform();
        ScaleEffect(effect, record.scale);
        if (IsAtActionPosition()) mRotationOnLevelGround = effect.Rotation();
        else Place(actor, effect);
    }

    /// Returns whether the effect stays where the action takes place, instead of moving to the actor or the camera.
    bool IsAtActionPosition() const { return attribute().bOther; }

    /// Moves the effect to the camera or the actor, and lets it follow the actor if configured.
    void Place(const GameEntity& actor, Transform& effect) const {
        if (attribute().bCameraPos) return PlaceAtCamera(effect);
        const auto* visual = actor.renderTransformComponent();
        const bool followsActor = attribute().bRefreshPos;
        if (!followsActor) {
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

    /// Keeps the effect in its position. Ends the node if the effect couldn't be created, or has ended and the node has
    /// no duration.
    void OnTick(GameEntity& actor) override {
        if (!mEffect) {
            const bool couldNotBeCreated = disabled;
            const bool endsWithEffect = durationTime == 0;
            if (couldNotBeCreated || endsWithEffect) Succeed();
            return;
        }

        const auto& record = attribute();
        Transform& effect = mEffect.Get()->GetTransform();
        // A later node may have changed the action's position.
        if (IsAtActionPosition() && record.bRefreshPos) effect.SetPosition(actionContext->actionPosition);
        // This node only uses `posoffset` to find the ground.
        if (record.bGetGroundPos) {
            KeepOnGround(effect,
                         IsAtActionPosition() ? actionContext->actionPosition + record.posoffset : PositionOf(actor));
        }
    }

    /// Moves the effect to the ground below the point `above`. Where the action takes place, also tilts the effect like
    /// the ground.
    void KeepOnGround(Transform& effect, const Vector3& above) const {
        const RaycastHit ground = GroundBelow(above);
        if (EffectCtrl* ctrl = mEffect.Ctrl()) {
            ctrl->followGround = true;
            ctrl->GroundY = ground.point.y;
            // An effect that follows an object updates its position itself.
            if (ctrl->followTransform) return;
        }
        effect.SetPosition({effect.Position().x, ground.point.y, effect.Position().z});
        if (IsAtActionPosition()) effect.SetRotation(SlopeOf(ground) * mRotationOnLevelGround);
    }

    void OnStop() override { ReleaseEffect(mEffect); }

    EffectHandle mEffect;
    /// Rotation of an effect at the action's position, where the ground is level.
    Quaternion mRotationOnLevelGround;
    /// Whether the effect couldn't be created.
    bool disabled = false;
};

}  // namespace

REGISTER_NODE(SplatInkActionNode)
REGISTER_NODE(SplatInklEffectsNode)

}  // namespace Quillory
