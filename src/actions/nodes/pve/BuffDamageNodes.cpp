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
        mFullIntervals = kNotChecked;
    }

    /// Returns whether a new interval has begun since the last call.
    bool IsDue(float elapsedSeconds) {
        const int64_t fullIntervals = triggerIntervalMs == 0 ? 0 : ToLong(elapsedSeconds * 1000) / triggerIntervalMs;
        const bool isDue = fullIntervals > mFullIntervals;
        mFullIntervals = fullIntervals;
        return isDue;
    }

private:
    /// Less than any number of intervals, so that the timer is due at the first check.
    static constexpr int64_t kNotChecked = -1;

    int64_t triggerIntervalMs = 0;
    /// Number of full intervals that had passed at the last check.
    int64_t mFullIntervals = kNotChecked;
};

struct PVE2SkillDamageNodeAttribute : ActionNodeAttribute {
    bool bSkipClientDeadAction = false;
    FIELDS(PVE2SkillDamageNodeAttribute, bSkipClientDeadAction)
};

/// Damages the actor that carries the action's buff, at the buff's interval. The local player's upgrades can shorten
/// the interval.
class PVE2SkillDamageNode final : public ActionNode<EActionNodeType_Pve2SkillDamageNode, PVE2SkillDamageNodeAttribute> {
    std::string Info() const override { return "PVE本地Buff-副武器伤害"; }

    /// Starts the timer that determines when the buff causes damage.
    void OnStart(GameEntity&) override {
        // In the action of a buff, `ownIndex` is the actor that carries the buff, and `srcIndex` the one that caused
        // it.
        targetEntity = actionContext ? FindEntity(actionContext->ownIndex) : nullptr;
        if (!targetEntity) return Fail();
        const int32_t buffId = actionContext->buffId;
        if (!BuffRow(buffId)) {
            Debug::LogError("PVE副武器伤害BuffID:{0}不存在", buffId);
            return Fail();
        }

        // The local player's upgrades can shorten the interval.
        const int32_t intervalMs = PVE2LocalBuffParamUtils::ParseBuffTriggerInterval(buffId);
        mTimer.Begin(PVE2GamePlayUtils::GetPlayerBuffCDTime(LocalPlayer(), intervalMs));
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

    /// The actor that carries the buff.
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

    /// Reads from the buff's row how the actor's health changes. A single change takes place immediately, and repeated
    /// ones in `OnTick`.
    void OnStart(GameEntity&) override {
        if (!actionContext || !FindEntity(actionContext->ownIndex)) return Fail();
        const BuffInfosData* row = BuffRow(actionContext->buffId);
        if (!row) {
            Debug::LogError("PVE BuffID:{0}不存在", actionContext->buffId);
            return Fail();
        }
        ReadChange(*row);
        mTimer.Begin(row->buff_trigger_interval);
        const bool isSingleChange = row->buff_trigger_interval == 0;
        if (!isSingleChange) return;
        ChangeHealth();
        Succeed();
    }

    void OnTick(GameEntity&) override {
        if (mTimer.IsDue(ElapsedTime())) ChangeHealth();
    }

    /// Reads the change from `buff_params`, which contain one text per level. Only uses the first one, even at higher
    /// levels. It has the format "change|unit", such as "-50|2".
    void ReadChange(const BuffInfosData& row) {
        constexpr int32_t kPercent = 2;
        hpChangeVal.reset();
        const auto levels = ValuesOf(row.buff_params);
        const auto fields = SplitFields(levels.empty() ? std::string_view() : levels.front(), '|');
        const auto unit = fields.size() == 2 ? ParseInteger<int32_t>(fields[1]) : std::nullopt;
        if (!unit) return;
        bChangeByPercent = *unit == kPercent;
        hpChangeVal = ParseInteger<int32_t>(fields[0]);
    }

    /// Applies the change once, but only if the local player has caused the buff.
    void ChangeHealth() const {
        const GameEntity* player = LocalPlayer();
        auto* damage = GetSceneComponent<DamageInfoComponent>();
        if (!hpChangeVal || !damage || !player || !actionContext) return;
        const bool isCausedByPlayer = actionContext->srcIndex == ActorIndex(*player);
        if (!isCausedByPlayer) return;
        damage->DoHPChangeEffect(actionContext->srcIndex, actionContext->ownIndex, *hpChangeVal, bChangeByPercent,
                                 attribute().bShowNum, /*bSkipClientDeadAction=*/false);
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
