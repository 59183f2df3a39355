#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/motion/SkillMovement.h"
#include "battle/movement/VelocityComponent.h"
#include "core/profiling/ProfilerFactory.h"
#include "engine/base/Debug.h"
#include "engine/base/Format.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

struct SpeedNodeAttribute : ActionNodeAttribute {
    /// Speed to add in metres per second.
    float value = 0;
    FIELDS(SpeedNodeAttribute, value)
};

/// Makes the actor faster while the node runs.
class SpeedNode final : public ActionNode<EActionNodeType_SpeedNode, SpeedNodeAttribute> {
    std::string Info() const override { return Format("角色速度改变{0}", attribute().value); }

    void OnStart(GameEntity& actor) override {
        const auto profiler = ProfilerFactory::GetAndStartProfiler("BTree2:SpeedNode");
        mSpeed = {};
        mSpeed.Add(actor, attribute().value);
        SkillMovement::StoreSkillHint(actor, *actionContext, actionType, attribute().value);
    }

    void OnEnd(GameEntity& actor) override {
        SkillMovement::EndSkillMovement(actor, actionContext.Get());
        if (auto* velocity = actor.velocityComponent()) velocity->AddSkillSpeed(-mSpeed.SpeedToRemove());
    }

    SkillMovement::AddedSpeed mSpeed;
};

struct AccSpeedNodeAttribute : ActionNodeAttribute {
    /// Skill velocity to reach, in m/s. This velocity is added to the actor's normal speed.
    float maxValue = 0;
    /// Acceleration in m/s per second.
    float accValue = 0;
    FIELDS(AccSpeedNodeAttribute, maxValue, accValue)
};

/// Increases the actor's skill velocity in steps until it reaches `maxValue`. If the velocity is already higher when
/// the node starts, the node reduces it to `maxValue`.
class AccSpeedNode final : public ActionNode<EActionNodeType_AccSpeedNode, AccSpeedNodeAttribute> {
    static constexpr float kStepSeconds = 0.5f;

    void OnStart(GameEntity& actor) override {
        bFirstRun = true;
        _totalSpeed = {};
        SkillMovement::StoreSkillHint(actor, *actionContext, actionType, attribute().accValue);
    }

    /// Increases the actor's speed in steps of half a second until it reaches `maxValue`.
    void OnTick(GameEntity& actor) override {
        if (!actor.velocityComponent()) {
            Debug::LogError("AccSpeedNode velocityComponent is null ");
            return Succeed();
        }

        // Skills change the speed equally on all axes, so it is enough to read x.
        const float speedToMaximum = attribute().maxValue - actor.velocityComponent()->Skill_velocity().x;
        const bool isFirstStep = bFirstRun;
        bFirstRun = false;
        // The first step intentionally differs from the others: it is never delayed and, if the actor is too fast,
        // slows it down to the maximum. Later, a node whose actor is too fast only waits.
        const bool mustWait = !isFirstStep && (_elapsedTime < kStepSeconds || speedToMaximum <= 0);
        if (mustWait) {
            _elapsedTime += ActionDeltaTime();
            return;
        }

        const float step = std::min(speedToMaximum, attribute().accValue * kStepSeconds);
        _totalSpeed.Add(actor, step);
        _elapsedTime = 0;
    }

    void OnEnd(GameEntity& actor) override {
        SkillMovement::EndSkillMovement(actor, actionContext.Get());
        auto* velocity = actor.velocityComponent();
        const float addedSpeed = _totalSpeed.SpeedToRemove();
        // If something else has already reset the actor's speed, removing it again would reverse the movement. Skills
        // change the speed equally on all axes, so it is enough to check x.
        const bool hasSpeed = velocity && velocity->Skill_velocity().x - addedSpeed >= -SkillMovement::kSpeedTolerance;
        if (hasSpeed) velocity->AddSkillSpeed(-addedSpeed);
    }

    SkillMovement::AddedSpeed _totalSpeed;
    /// Seconds since the last step.
    float _elapsedTime = 0;
    bool bFirstRun = true;
};

}  // namespace

REGISTER_NODE(SpeedNode)
REGISTER_NODE(AccSpeedNode)

}  // namespace Quillory
