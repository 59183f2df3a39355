#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/base/NodeEffects.h"
#include "battle/BattleWorld.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/match/SceneComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/grenades/Bezier.h"
#include "engine/animation/Animation.h"
#include "engine/math/Numbers.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

struct MoveToDestPosNodeAttribute : ActionNodeAttribute {
    /// Height of the curve's control point above the start, in metres.
    float offsety = 0;
    /// Position of the curve's control point along the x axis: 0 for the start, 1 for the destination.
    float offsetxpersent = 0;
    /// Duration of the flight, in seconds of game time.
    float time = 0;
    /// Delay before the flight, in seconds of real time.
    float delayTime = 0;
    bool isPlayGeneratePointAnimation = false;
    bool isPlayTrailEffect = false;
    std::string trailEffectPath;
    /// Whether to play the effect `boomEffectPath` at the start.
    bool isPlayGoldBoom = false;
    std::string boomEffectPath;
    /// Sound that plays together with the scene's `GeneratePointAnimation`.
    int32_t generateVoidId = 0;
    /// Sound of the flight.
    int32_t parabolaVoidId = 0;
    /// Sound at the end of the flight.
    int32_t goldVoidId = 0;
    FIELDS(MoveToDestPosNodeAttribute, offsety, offsetxpersent, time, delayTime, isPlayGeneratePointAnimation,
           isPlayTrailEffect, trailEffectPath, isPlayGoldBoom, boomEffectPath, generateVoidId, parabolaVoidId,
           goldVoidId)
};

/// Moves the actor in an arc from `actionPosition` to the position stored in `actionDirection`, offset by (1, 1, 1).
/// The actor is invisible until it starts to move.
class MoveToDestPosNode final : public ActionNode<EActionNodeType_MoveToDesPosNode, MoveToDestPosNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        auto* transform = actor.transformComponent();
        if (!transform || !transform->GetRoot()) return SucceedWithoutOnStop();
        if (!actor.HasComponent<VelocityComponent>()) actor.AddComponent(IndexOf<VelocityComponent>);
        const auto& record = attribute();
        const Vector3 start = actionContext->actionPosition;
        transform->SetPosition(start);
        if (auto* visual = actor.renderTransformComponent()) visual->SetPosition(start);
        mark = 0;
        RequestCurve(start, actionContext->actionDirection);
        startMoveTime = Time::RealtimeSinceStartup() + record.delayTime;
        if (record.isPlayTrailEffect) trailEffect = SpawnEffect(record.trailEffectPath, actor, start);
        SetModelScale(actor, 0);
        if (record.isPlayGoldBoom) boomEffect = SpawnEffect(record.boomEffectPath, actor, start);
        if (record.isPlayGeneratePointAnimation) PlayGeneratePoint();
    }

    void OnTick(GameEntity& actor) override {
        auto* transform = actor.transformComponent();
        if (!transform || position.empty() || Time::RealtimeSinceStartup() < startMoveTime) return;
        if (mark == 0) SetModelScale(actor, 1);
        const auto count = static_cast<int32_t>(position.size());
        const float part = attribute().time > 0 ? Time::DeltaTime() / attribute().time : 1;
        mark += std::clamp(ToInt(part * static_cast<float>(count)), 1, count);
        transform->SetPosition(position[std::min(mark, count - 1)]);
        if (mark >= count) return End(true);
        if (trailEffect) trailEffect.Get()->GetTransform().SetPosition(position[mark]);
        PlayOnce(attribute().parabolaVoidId);
    }

    void OnStop() override {
        ++mRunNumber;
        if (entity && mark == 0) SetModelScale(*entity, 1);
        PlayOnce(attribute().goldVoidId);
        ReleaseEffect(trailEffect);
        ReleaseEffect(boomEffect);
        if (!position.empty()) Bezier::Instance().PushCatch(std::exchange(position, {}));
    }

    void RequestCurve(const Vector3& start, const Vector3& destination) {
        const Vector3 offset{(destination.x - start.x) * attribute().offsetxpersent, attribute().offsety, 0};
        const auto receive = [this, run = mRunNumber](JobHandleData&, Bezier::Points points) {
            if (run == mRunNumber) position = std::move(points);
            else Bezier::Instance().PushCatch(std::move(points));
        };
        Bezier::Instance().GetBezierSysn({this, receive}, start, start + offset, destination + Vector3::One());
    }

    static void SetModelScale(const GameEntity& actor, float scale) {
        const auto* visual = actor.renderTransformComponent();
        if (visual && visual->GetRoot()) visual->GetRoot()->SetLocalScale(Vector3::One() * scale);
    }

    void PlayGeneratePoint() const {
        const auto* scene = GetSceneComponent<SceneComponent>();
        if (!scene || !scene->GeneratePointAnimation) return;
        scene->GeneratePointAnimation->Play();
        PlayNodeSound(attribute().generateVoidId, scene->GeneratePointAnimation->GetTransform().Position(), false, 20);
    }

    void PlayOnce(int32_t clipId) {
        if (std::exchange(goldAudioId, clipId) != clipId) PlayNodeSound2D(clipId, true);
    }

    /// Points of the curve. Empty until they have been calculated.
    Bezier::Points position;
    int32_t mark = 0;
    /// Increases with each run of the node. Used to discard curves that were requested by an earlier run.
    uint32_t mRunNumber = 0;
    double startMoveTime = 0;
    EffectHandle trailEffect, boomEffect;
    /// ID of the last sound that was played. Not reset between runs.
    int32_t goldAudioId = 0;
};

}  // namespace

REGISTER_NODE(MoveToDestPosNode)

}  // namespace Quillory
