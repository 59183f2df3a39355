#include "actions/runner/ActionV2Component.h"
#include "battle/ActorHelpers.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/ai/AIWayPointComponent.h"
#include "battle/ai/nodes/SearchHelpers.h"
#include "battle/match/football/FootBallComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/queries/ActorQueries.h"
#include "battle/weapons/grenades/Parabola.h"
#include "engine/time/Time.h"

namespace Quillory {
namespace {

/// Returns whether the entity is a ball that no player holds.
bool IsFreeBall(const GameEntity& entity) {
    return entity.footballComponent() && entity.footballComponent()->curPlayerIndex == 0;
}

/// Kicks the ball in the forward direction of the model's `ThrowNode`, at most once per second.
class KickBallV2 final : public DefaultActionV2 {
public:
    FIELDS(KickBallV2, velocityStart, radius, gravity, bounciness)

    KickBallV2() : DefaultActionV2("BTree2:KickBall") {}

private:
    /// Fails if the last attempt was less than a second ago, or if the path of the ball can't be calculated.
    void Execute() override {
        constexpr double kSecondsBetweenKicks = 1;
        const double lastAttempt = time;
        if (Time::RealtimeSinceStartup() < lastAttempt + kSecondsBetweenKicks) return Fail();
        time = Time::RealtimeSinceStartup();

        float motionTime = 0;
        const std::span<const Vector4> motionPath = Predict(motionTime);
        if (motionPath.empty()) Debug::LogError("kick ball motionPath is empty");
        if (motionPath.empty() || !Bot().actionV2Component()) return Fail();

        // Start the action that kicks the ball, and tell it the ball's path.
        ActionRequestData& kick = Bot().actionV2Component()->Add(ConfiguredNumber("football_shoot")).actionRequestData;
        kick.dataMask |= ActionMask::Position | ActionMask::Motion;
        kick.actionData.position = motionPath.back().Xyz();
        kick.actionData.motionPath.MakeEmpty().assign(motionPath.begin(), motionPath.end());
        kick.actionData.motionTime = motionTime;
        Succeed();
    }

    /// Returns the ball's path, and sets `motionTime` to the duration of its flight. Empty if the model has no
    /// `ThrowNode`, or the scene no `Parabola`.
    std::span<const Vector4> Predict(float& motionTime) const {
        const Transform* foot = Bot().transformComponent()->ThrowNode();
        Parabola* parabola = Parabola::Instance();
        if (!foot || !parabola) return {};
        return parabola->DrawParabolaLine(motionTime, /*isDrawLine=*/false, foot->Position(),
                                          foot->Rotation() * Vector3::Forward(), velocityStart, radius, gravity,
                                          bounciness);
    }

    float velocityStart = 0, radius = 0.1f, gravity = 16, bounciness = 0.4f;
    /// When the bot last tried to kick, in real time.
    double time = 0;
};

/// Checks whether a free ball, or an enemy with the ball, is in front of the bot.
class CheckDistanceWithFootballV2 final : public DefaultConditionV2 {
public:
    FIELDS_AND_BASE(CheckDistanceWithFootballV2, ConditionTask, _range, _angle)

    CheckDistanceWithFootballV2() : DefaultConditionV2("BTreePre2:CheckDistanceWithFootball") {}

private:
    bool Check() override {
        for (const GameEntity& other : World().GetEntities()) {
            if (!IsOther(other) || !other.transformComponent()) continue;
            // There is only one ball. If it is free, no enemy has it.
            if (IsFreeBall(other)) return IsInSector(other, _angle, _range);
            const bool hasBall = HasState(other, State::FootBall);
            if (hasBall && IsLivingEnemy(other) && IsInSector(other, _angle, _range)) return true;
        }
        return false;
    }

    int32_t _range = 20, _angle = 180;
};

class CheckFootBallOwnerIsEnemyV2 final : public DefaultConditionV2 {
public:
    CheckFootBallOwnerIsEnemyV2() : DefaultConditionV2("BTreePre2:CheckFootBallOwnerIsEnemy") {}

private:
    bool Check() override {
        const GameEntity* found = targetBB.Get();
        return found && !IsFreeBall(*found) && HasState(*found, State::FootBall) && found->actorDataComponent() &&
               IsEnemyCache(Bot(), *found);
    }

    ActorParameter targetBB{this, StringConstant::BBNAME_FOOTBALL};
};

class CheckDistanceWithGoalV2 final : public DefaultConditionV2 {
public:
    FIELDS_AND_BASE(CheckDistanceWithGoalV2, ConditionTask, _goalDistance)

    CheckDistanceWithGoalV2() : DefaultConditionV2("BTreePre2:CheckDistanceWithGoalV2") {}

private:
    bool Check() override {
        const Vector3 goal = WayPoints().GetEnemyGoalPosition(Actor().Camp);
        return goal.Finite() && Distance(Position(), goal) < static_cast<float>(_goalDistance);
    }

    int32_t _goalDistance = 5;
};

class CheckIsFootBallOwnerV2 final : public DefaultConditionV2 {
public:
    CheckIsFootBallOwnerV2() : DefaultConditionV2("BTreePre2:CheckIsFootBallOwner") {}

private:
    bool Check() override { return HasState(Bot(), State::FootBall) && !HasState(Bot(), State::Dead); }
};

}  // namespace

REGISTER_NODE(KickBallV2)
REGISTER_NODE(CheckDistanceWithFootballV2)
REGISTER_NODE(CheckFootBallOwnerIsEnemyV2)
REGISTER_NODE(CheckDistanceWithGoalV2)
REGISTER_NODE(CheckIsFootBallOwnerV2)

}  // namespace Quillory
