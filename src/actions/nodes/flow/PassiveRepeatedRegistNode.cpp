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

    NodeStatus OnExecute(TreeRun& run) override {
        BlackboardVariables& blackboard = run.GetVariables();
        const bool first = !std::exchange(mHasStarted, true);
        if (first) {
            entity = blackboard.Get<GameEntity>(ActionStringConstant::BBNAME_ENTITY);
            startTime = TimeManager::GetSimulationTime();
            skillLevel = 1;
            repeatedCnt = 0;
        }
        const auto* levels = BuffNumbers(skillId);
        if (!entity || !levels || levels->empty() || !AreLevelsValid()) return NodeStatus::Failure;
        const int32_t level = CurrentLevel();
        if (std::exchange(skillLevel, level) != level || first)
            SetVariables(blackboard, {*EntryForLevel(*levels, level)});
        if (TimeManager::GetSimulationTime() - startTime >= fireInterval) BeginCycle(blackboard);
        return RunChildren(run);
    }

    /// Returns whether the parameters for all levels are valid. Logs an error once if they aren't.
    bool AreLevelsValid() {
        if (mLevelsValid) return *mLevelsValid;
        std::vector<BuffBulletParams> first;
        std::vector<BuffBulletParams2> second;
        try {
            if (isBuffParam2) PVE2LocalBuffParamUtils::InitBulletParamsList2(skillId, second);
            else PVE2LocalBuffParamUtils::InitBulletParamsList(skillId, first);
            mLevelsValid = true;
        } catch (const Error& error) {
            Debug::LogError("{0}", error.what());
            mLevelsValid = false;
        }
        return *mLevelsValid;
    }

    int32_t CurrentLevel() const {
        const bool ofOwner = isSummonUse && entity->ownIndex() != 0;
        const GameEntity* holder = ofOwner ? FindEntity(entity->ownIndex()) : entity.Get();
        const BuffComponent* buffs = holder ? holder->buffComponent() : nullptr;
        return buffs ? buffs->GetBuffLevel(skillId, static_cast<int32_t>(holder->Index())) : skillLevel;
    }

    void SetVariables(BlackboardVariables& blackboard, BuffEntry entry) {
        using namespace ActionBulletStringConstant;
        if (isBuffParam2) {
            const auto params = BuffBulletParams2::Of(entry);
            blackboard.Add(BBNAME_REPEAT_COUNT, params.repeatCount);
            blackboard.Add(BBNAME_BULLET_COUNT, params.bulletCount);
            fireInterval = params.fireInterval;
        } else {
            const auto params = BuffBulletParams::Of(entry);
            blackboard.Add(BBNAME_BULLET_RADIUS, params.bulletRadius);
            blackboard.Add(BBNAME_BULLET_COUNT, params.bulletCount);
            blackboard.Add(BBNAME_EXPLOSIVE_RADIUS, params.explosiveRadius);
            blackboard.Add(BBNAME_SEARCH_TARGET_RADIUS, params.searchTargetRadius);
            fireInterval = params.fireInterval;
        }
        blackboard.Add(BBNAME_FIRE_INTERVAL, fireInterval);
        blackboard.Add(BBNAME_FIRECNT, repeatedCnt);
    }

    void BeginCycle(BlackboardVariables& blackboard) {
        blackboard.Add(ActionBulletStringConstant::BBNAME_FIRECNT, ++repeatedCnt);
        startTime = TimeManager::GetSimulationTime();
        mFinished.clear();
        const Ref<ActionV2Context> context =
            blackboard.Get<ActionV2Context>(ActionStringConstant::BBNAME_ACTIONCONTEXT);
        if (context) context->interruptType = PbProtocol::EInterruptType_PassiveRepeated;
        for (const auto& child : GetChildren()) child->Reset();
        if (context) context->interruptType = PbProtocol::EInterruptType_None;
    }

    NodeStatus RunChildren(TreeRun& run) {
        const Children& children = GetChildren();
        mFinished.resize(children.size());
        bool running = false;
        for (size_t i = 0; i < children.size() && !run.stopped; ++i) {
            if (mFinished[i]) continue;
            const bool runs = children[i]->Execute(run) == NodeStatus::Running;
            if (!run.stopped) mFinished[i] = !runs;
            running |= runs;
        }
        return running ? NodeStatus::Running : NodeStatus::Resting;
    }

    /// ID shared by the skill and its buff.
    int32_t skillId = 0;
    /// Whether the actor is a summon that uses its owner's skill level.
    bool isSummonUse = false;
    bool isBuffParam2 = false;
    PbProtocol::ENodeTarget nodeTarget = PbProtocol::ENodeTarget_Client;

    // The following fields are initialized when the tree starts, and keep their values when the node is reset.
    bool mHasStarted = false;
    EntityRef entity;
    int32_t skillLevel = 1;
    float startTime = 0, fireInterval = 0;
    int32_t repeatedCnt = 0;

    std::vector<bool> mFinished;
    /// Cached result of `AreLevelsValid`.
    std::optional<bool> mLevelsValid;
};

}  // namespace

REGISTER_NODE(PassiveRepeatedRegistNode)

}  // namespace Quillory
