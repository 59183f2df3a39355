#include <cmath>

#include "actions/nodes/pve/SkillNodes.h"
#include "battle/BattleWorld.h"
#include "battle/combat/buffs/BuffParams.h"
#include "battle/combat/damage/DamageInfoComponent.h"
#include "battle/pve/skills/PVE2LocalBuffParamUtils.h"
#include "battle/pve/skills/Upgrades.h"
#include "core/strings/ParseNumber.h"
#include "core/strings/StringFunctions.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

/// Timer that is due immediately, and again after each interval. If the interval is 0, it is only due once.
class IntervalTimer {
public:
    void Begin(int64_t intervalMs) {
        triggerIntervalMs = std::abs(intervalMs);
        mFullIntervals = -1;
    }

    bool IsDue(float elapsedSeconds) {
        const int64_t fullIntervals = triggerIntervalMs == 0 ? 0 : ToLong(elapsedSeconds * 1000) / triggerIntervalMs;
        return std::exchange(mFullIntervals, fullIntervals) < fullIntervals;
    }

private:
    int64_t triggerIntervalMs = 0, mFullIntervals = -1;
};

struct PVE2SkillDamageNodeAttribute : ActionNodeAttribute {
    bool bSkipClientDeadAction = false;
    FIELDS(PVE2SkillDamageNodeAttribute, bSkipClientDeadAction)
};

/// Damages the actor that carries the action's buff, at the buff's interval. The local player's upgrades can shorten
/// the interval.
class PVE2SkillDamageNode final : public ActionNode<EActionNodeType_Pve2SkillDamageNode, PVE2SkillDamageNodeAttribute> {
    std::string Info() const override { return "PVE本地Buff-副武器伤害"; }

    void OnStart(GameEntity&) override {
        targetEntity = actionContext ? FindEntity(actionContext->ownIndex) : nullptr;
        if (!targetEntity) return End(false);
        const int32_t buffId = actionContext->buffId;
        if (!BuffRow(buffId)) {
            Debug::LogError("PVE副武器伤害BuffID:{0}不存在", buffId);
            return End(false);
        }
        const int32_t interval = PVE2LocalBuffParamUtils::ParseBuffTriggerInterval(buffId);
        mTimer.Begin(PVE2GamePlayUtils::GetPlayerBuffCDTime(LocalPlayer(), interval));
    }

    void OnTick(GameEntity&) override {
        if (!mTimer.IsDue(ElapsedTime()) || !targetEntity || !actionContext) return;
        ReportHit({.sourceIndex = actionContext->srcIndex,
                   .targetIndex = ActorIndex(*targetEntity),
                   .part = EActorPartType_Body,
                   .weaponOrSkillId = actionContext->buffId,
                   .damageType = EDamageType_LocalBuff,
                   .pos = PositionOf(*targetEntity),
                   .level = actionContext->buffLevel,
                   .bSkipClientDeadAction = attribute().bSkipClientDeadAction});
    }

    EntityRef targetEntity;
    IntervalTimer mTimer;
};

struct PVE2CurrentHPChangeNodeAttribute : ActionNodeAttribute {
    bool bShowNum = false;
    FIELDS(PVE2CurrentHPChangeNodeAttribute, bShowNum)
};

/// Changes the health of an actor that carries one of the local player's buffs. With the `buff_params` "-50|1", the
/// actor loses 50 health; with "-50|2", it loses 50 per cent. Unlike elsewhere, the buff's interval is in milliseconds;
/// 0 for a single change, -1 for a change in every tick.
class PVE2CurrentHPChangeNode final
    : public ActionNode<EActionNodeType_Pve2CurrentHPChangeNode, PVE2CurrentHPChangeNodeAttribute> {
    std::string Info() const override { return "PVE本地Buff-CurrentHPChange"; }

    void OnStart(GameEntity&) override {
        if (!actionContext || !FindEntity(actionContext->ownIndex)) return End(false);
        const BuffInfosData* row = BuffRow(actionContext->buffId);
        if (!row) {
            Debug::LogError("PVE BuffID:{0}不存在", actionContext->buffId);
            return End(false);
        }
        ReadChange(*row);
        mTimer.Begin(row->buff_trigger_interval);
        if (row->buff_trigger_interval != 0) return;
        Change();
        End(true);
    }

    void OnTick(GameEntity&) override {
        if (mTimer.IsDue(ElapsedTime())) Change();
    }

    void ReadChange(const BuffInfosData& row) {
        hpChangeVal.reset();
        const auto levels = ValuesOf(row.buff_params);
        const auto fields = SplitFields(levels.empty() ? std::string_view() : levels.front(), '|');
        const auto kind = fields.size() == 2 ? ParseInteger<int32_t>(fields[1]) : std::nullopt;
        if (!kind) return;
        bChangeByPercent = *kind == 2;
        hpChangeVal = ParseInteger<int32_t>(fields[0]);
    }

    void Change() const {
        const GameEntity* player = LocalPlayer();
        auto* damage = GetSceneComponent<DamageInfoComponent>();
        if (!hpChangeVal || !damage || !player || !actionContext || actionContext->srcIndex != ActorIndex(*player))
            return;
        damage->DoHPChangeEffect(actionContext->srcIndex, actionContext->ownIndex, *hpChangeVal, bChangeByPercent,
                                 attribute().bShowNum, false);
    }

    /// Change of the actor's health. Nullopt if the buff's row is invalid.
    std::optional<int32_t> hpChangeVal;
    bool bChangeByPercent = false;
    IntervalTimer mTimer;
};

}  // namespace

REGISTER_NODE(PVE2SkillDamageNode)
REGISTER_NODE(PVE2CurrentHPChangeNode)

}  // namespace Quillory
