#include "actions/config/EntryForLevel.h"
#include "actions/nodes/base/ActionNodeBase.h"
#include "actions/tree/TreeNode.h"
#include "battle/BattleWorld.h"
#include "battle/TimeManager.h"
#include "battle/combat/buffs/BuffComponent.h"
#include "battle/combat/buffs/BuffParams.h"
#include "battle/pve/skills/PVE2LocalBuffParamUtils.h"
#include "engine/base/Debug.h"

namespace Quillory {

namespace {

/// Runs its children in parallel, and restarts them at the passive skill's interval. Stores the parameters for the
/// current skill level on the blackboard. Never succeeds: between cycles, the node is `Resting`.
class PassiveRepeatedRegistNode final : public CompositeNode {
public:
    FIELDS(PassiveRepeatedRegistNode, skillId, isSummonUse, isBuffParam2, nodeTarget)

private:
    void OnTreeStart() override { mHasStarted = false; }
    void OnReset() override { mFinished.clear(); }

    /// Called in each tick. Runs the children, and restarts them each time the passive skill's interval has passed.
    NodeStatus OnExecute(TreeRun& run) override {
        BlackboardVariables& blackboard = run.GetVariables();
        const bool isFirstTick = !mHasStarted;
        mHasStarted = true;
        if (isFirstTick) {
            // The first cycle starts now.
            entity = blackboard.Get<GameEntity>(ActionStringConstant::BBNAME_ENTITY);
            startTime = TimeManager::GetSimulationTime();
            skillLevel = 1;
            repeatedCnt = 0;
        }
        // The buff with the same ID contains the skill's parameters, one list per level.
        const auto* levels = BuffNumbers(skillId);
        if (!entity || !levels || levels->empty() || !AreParametersValid()) return NodeStatus::Failure;

        // The skill's level can change while the node runs.
        const int32_t oldLevel = skillLevel;
        skillLevel = CurrentLevel();
        if (isFirstTick || skillLevel != oldLevel)
            fireInterval = StoreParameters(blackboard, {*EntryForLevel(*levels, skillLevel)});

        const bool isCycleOver = TimeManager::GetSimulationTime() - startTime >= fireInterval;
        if (isCycleOver) BeginCycle(blackboard);
        return RunChildren(run);
    }

    /// Returns whether the skill's parameters are valid at all levels. Logs an error once if they aren't.
    bool AreParametersValid() {
        if (!mAreParametersValid) mAreParametersValid = CheckParameters();
        return *mAreParametersValid;
    }

    /// Parses the parameters of all levels, but only to find errors. `StoreParameters` then parses one level at a time.
    bool CheckParameters() const {
        try {
            std::vector<BuffBulletParams> unused;
            std::vector<BuffBulletParams2> unused2;
            if (isBuffParam2) PVE2LocalBuffParamUtils::InitBulletParamsList2(skillId, unused2);
            else PVE2LocalBuffParamUtils::InitBulletParamsList(skillId, unused);
            return true;
        } catch (const Error& error) {
            Debug::LogError("{0}", error.what());
            return false;
        }
    }

    /// Returns the level of the skill's buff. If the actor whose buff counts doesn't exist or can't have buffs, returns
    /// the last known level.
    int32_t CurrentLevel() const {
        const bool usesOwnersLevel = isSummonUse && entity->ownIndex() != 0;
        const GameEntity* holder = usesOwnersLevel ? FindEntity(entity->ownIndex()) : entity.Get();
        const BuffComponent* buffs = holder ? holder->buffComponent() : nullptr;
        return buffs ? buffs->GetBuffLevel(skillId, ActorIndex(*holder)) : skillLevel;
    }

    /// Stores the parameters for one level on the blackboard, where the children read them. Returns the time between
    /// cycles in seconds.
    float StoreParameters(BlackboardVariables& blackboard, BuffEntry entry) const {
        using namespace ActionBulletStringConstant;
        float interval = 0;
        // Skills with the second format fire several volleys per cycle.
        if (isBuffParam2) {
            const auto params = BuffBulletParams2::Of(entry);
            blackboard.Add(BBNAME_REPEAT_COUNT, params.repeatCount);
            blackboard.Add(BBNAME_BULLET_COUNT, params.bulletCount);
            interval = params.fireInterval;
        } else {
            const auto params = BuffBulletParams::Of(entry);
            blackboard.Add(BBNAME_BULLET_RADIUS, params.bulletRadius);
            blackboard.Add(BBNAME_BULLET_COUNT, params.bulletCount);
            blackboard.Add(BBNAME_EXPLOSIVE_RADIUS, params.explosiveRadius);
            blackboard.Add(BBNAME_SEARCH_TARGET_RADIUS, params.searchTargetRadius);
            interval = params.fireInterval;
        }
        blackboard.Add(BBNAME_FIRE_INTERVAL, interval);
        blackboard.Add(BBNAME_FIRECNT, repeatedCnt);
        return interval;
    }

    /// Restarts all children.
    void BeginCycle(BlackboardVariables& blackboard) {
        ++repeatedCnt;
        blackboard.Add(ActionBulletStringConstant::BBNAME_FIRECNT, repeatedCnt);
        startTime = TimeManager::GetSimulationTime();
        mFinished.clear();

        // The reset stops children that are still running. While they stop, they can read the reason from the context.
        const Ref<ActionV2Context> context =
            blackboard.Get<ActionV2Context>(ActionStringConstant::BBNAME_ACTIONCONTEXT);
        if (context) context->interruptType = PbProtocol::EInterruptType_PassiveRepeated;
        for (const auto& child : GetChildren()) child->Reset();
        if (context) context->interruptType = PbProtocol::EInterruptType_None;
    }

    /// Ticks the children that haven't finished in this cycle yet. If all have, returns `Resting`: the node doesn't
    /// end, but waits until `OnExecute` begins the next cycle.
    NodeStatus RunChildren(TreeRun& run) {
        const Children& children = GetChildren();
        mFinished.resize(children.size());
        bool isAnyRunning = false;
        for (size_t i = 0; i < children.size() && !run.stopped; ++i) {
            if (mFinished[i]) continue;
            const bool isRunning = children[i]->Execute(run) == NodeStatus::Running;
            isAnyRunning |= isRunning;
            // If the child has stopped the whole tree, `OnReset` has already cleared `mFinished`.
            if (!run.stopped) mFinished[i] = !isRunning;
        }
        return isAnyRunning ? NodeStatus::Running : NodeStatus::Resting;
    }

    /// ID shared by the skill and its buff.
    int32_t skillId = 0;
    /// Whether the actor is a summon that uses its owner's skill level.
    bool isSummonUse = false;
    /// Whether the skill's parameters have the format of `BuffBulletParams2` instead of `BuffBulletParams`.
    bool isBuffParam2 = false;
    PbProtocol::ENodeTarget nodeTarget = PbProtocol::ENodeTarget_Client;

    // The following fields are initialized when the tree starts, and keep their values when the node is reset.
    bool mHasStarted = false;
    EntityRef entity;
    int32_t skillLevel = 1;
    /// Time at which the current cycle started, and the time between cycles, in seconds.
    float startTime = 0, fireInterval = 0;
    /// Number of cycles since the first one.
    int32_t repeatedCnt = 0;

    /// Whether each child has finished in the current cycle.
    std::vector<bool> mFinished;
    /// Cached result of `AreParametersValid`.
    std::optional<bool> mAreParametersValid;
};

}  // namespace

REGISTER_NODE(PassiveRepeatedRegistNode)

}  // namespace Quillory
