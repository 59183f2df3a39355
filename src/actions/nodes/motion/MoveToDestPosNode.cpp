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
    /// Prepares the actor's flight from one position to another, and hides the actor until the flight starts.
    void OnStart(GameEntity& actor) override {
        auto* transform = actor.transformComponent();
        if (!transform || !transform->GetRoot()) return Skip();
        if (!actor.HasComponent<VelocityComponent>()) actor.AddComponent(IndexOf<VelocityComponent>);

        const auto& record = attribute();
        const Vector3 start = actionContext->actionPosition;
        // Despite its name, this contains a position here.
        const Vector3 destination = actionContext->actionDirection;
        transform->SetPosition(start);
        if (auto* visual = actor.renderTransformComponent()) visual->SetPosition(start);

        // `OnTick` moves the actor as soon as the curve has been calculated and the delay has passed. Until then, the
        // actor is hidden.
        mark = 0;
        RequestCurve(start, destination);
        startMoveTime = Time::RealtimeSinceStartup() + record.delayTime;
        ShowModel(actor, false);

        if (record.isPlayTrailEffect) trailEffect = SpawnEffect(record.trailEffectPath, actor, start);
        if (record.isPlayGoldBoom) boomEffect = SpawnEffect(record.boomEffectPath, actor, start);
        if (record.isPlayGeneratePointAnimation) PlayGeneratePoint();
    }

    /// Moves the actor along its curve, and ends the node at the end of the curve.
    void OnTick(GameEntity& actor) override {
        auto* transform = actor.transformComponent();
        const bool hasCurve = !position.empty();
        if (!transform || !hasCurve || Time::RealtimeSinceStartup() < startMoveTime) return;
        if (!HasTakenOff()) ShowModel(actor, true);

        // The curve is a list of points, and `mark` is the index of the current one. Move by at least one point per
        // tick, even if this shortens the flight.
        const auto count = static_cast<int32_t>(position.size());
        const float partOfFlight = attribute().time > 0 ? Time::DeltaTime() / attribute().time : 1;
        mark += std::clamp(ToInt(partOfFlight * static_cast<float>(count)), 1, count);
        transform->SetPosition(position[std::min(mark, count - 1)]);
        const bool hasArrived = mark >= count;
        if (hasArrived) return Succeed();

        if (trailEffect) trailEffect.Get()->GetTransform().SetPosition(position[mark]);
        // The sound of the flight.
        PlayOnce(attribute().parabolaVoidId);
    }

    void OnStop() override {
        if (entity && !HasTakenOff()) ShowModel(*entity, true);
        // The sound at the end of the flight.
        PlayOnce(attribute().goldVoidId);
        ReleaseEffect(trailEffect);
        ReleaseEffect(boomEffect);

        // Return the curve. If it hasn't been calculated yet, the new run number causes it to be returned on arrival.
        ++mRunNumber;
        if (!position.empty()) ReturnToCache(std::exchange(position, {}));
    }

    bool HasTakenOff() const { return mark > 0; }

    static void ReturnToCache(Bezier::Points points) { Bezier::Instance().PushCatch(std::move(points)); }

    /// Requests the points of the curve. A job calculates them, and `receive` is called later in the same frame.
    void RequestCurve(const Vector3& start, const Vector3& destination) {
        const Vector3 offset{(destination.x - start.x) * attribute().offsetxpersent, attribute().offsety, 0};
        const Vector3 controlPoint = start + offset;
        // The curve intentionally ends one metre beside the destination on each axis.
        const Vector3 end = destination + Vector3::One();

        const auto receive = [this, run = mRunNumber](JobHandleData&, Bezier::Points points) {
            const bool isStillNeeded = run == mRunNumber;
            if (isStillNeeded) position = std::move(points);
            else ReturnToCache(std::move(points));
        };
        Bezier::Instance().GetBezierSysn({this, receive}, start, controlPoint, end);
    }

    /// Hides the model by scaling it to 0, or shows it again.
    static void ShowModel(const GameEntity& actor, bool shown) {
        const auto* visual = actor.renderTransformComponent();
        if (visual && visual->GetRoot()) visual->GetRoot()->SetLocalScale(shown ? Vector3::One() : Vector3());
    }

    void PlayGeneratePoint() const {
        const auto* scene = GetSceneComponent<SceneComponent>();
        if (!scene || !scene->GeneratePointAnimation) return;
        scene->GeneratePointAnimation->Play();
        PlayNodeSound(attribute().generateVoidId, scene->GeneratePointAnimation->GetTransform().Position(),
                      /*byOtherPlayer=*/false, /*maxDistance=*/20);
    }

    /// Plays the sound, unless it was the last one that this function has played.
    void PlayOnce(int32_t clipId) {
        if (clipId == goldAudioId) return;
        goldAudioId = clipId;
        PlayNodeSound2D(clipId, /*single=*/true);
    }

    /// Points of the curve. Empty until they have been calculated.
    Bezier::Points position;
    /// Index of the actor's current point in `position`. 0 before the flight.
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
