#pragma once

#include <vector>

#include "ecs/world/GameEntity.h"
#include "engine/tween/Tween.h"

namespace Quillory {

class SkillItemView;

enum class SkillBtnState : uint32_t {
    None = 1,
    /// The skill is refilling.
    CoolDowning = 2,
    /// The refill can't start until a buff has ended.
    LockCD = 4,
    /// The next press cancels the running skill.
    Cancel = 8,
    /// The button is pressed.
    Holder = 16,
    /// No uses are left, or the slot is locked.
    Lock = 32,
};

constexpr SkillBtnState operator|(SkillBtnState a, SkillBtnState b) {
    return static_cast<SkillBtnState>(static_cast<uint32_t>(a) | static_cast<uint32_t>(b));
}

/// A skill button's cooldown timer, in game time. Shows the energy reported by the server as a smooth refill:
/// interpolates between reports, and extrapolates if the next one is late.
class CoolDownSkillButton : public Tracked {
public:
    /// `progressCallBack` receives the missing fraction of the refill, which decreases from 1 to 0.
    CoolDownSkillButton(SkillItemView* skillItem, OwnedDelegate<void(SkillItemView&, float)> progressCallBack,
                        OwnedDelegate<void(SkillItemView&)> endCallBack);
    CoolDownSkillButton(const CoolDownSkillButton&) = delete;
    ~CoolDownSkillButton() { mFillUp.Kill(); }

    /// `canUseCnt` is the number of uses shown on the button, `maxUseCnt` the maximum number that the skill can store
    /// (0 if it stores none).
    int32_t canUseCnt = 0, maxUseCnt = 0;
    /// Game time in seconds at which the skill was last used or cancelled; -1 if never, or if the server has
    /// reported since then.
    double usedAt = -1;
    /// Number of the frame in which the button was pressed; 0 if it isn't pressed.
    uint64_t preTriggerFrame = 0;
    /// The entity whose skill is being aimed.
    EntityRef aimingEntity;
    /// Whether a finger holds the button. If false, the press ends automatically as soon as possible.
    bool isHeldByFinger = true;
    /// Server time, in milliseconds, at which a stored use was last spent.
    int64_t preChargeUseTime = 0;

    /// Starts a refill. If the refill starts at 0, the display waits for the first report.
    void StartCD(int32_t totalEnergyValue, int32_t recoverValueTime, float curEnergyNum);
    /// Adds an energy value reported by the server.
    void SetCurEnergyValue(int32_t value);
    /// Returns the reported energy at which the current interpolation started; 0 if no refill is running.
    float GetCurEnergyValue() const;
    /// Returns the seconds since the refill started; 0 if none is running or a report has already arrived.
    double SecondsUnreported() const;
    void ResetCD();
    void LockCD() { AddState(SkillBtnState::CoolDowning | SkillBtnState::LockCD); }
    void ResetLockCD() { RemoveState(SkillBtnState::LockCD); }
    void SkillCdEnd();
    /// Completes a stored use: the display fills up, and the next use's refill starts at 0.
    void ClearCacheData();

    void AddState(SkillBtnState state) { curState |= static_cast<uint32_t>(state); }
    void RemoveState(SkillBtnState state) { curState &= ~static_cast<uint32_t>(state); }
    /// Returns whether the button is in at least one of the given states.
    bool HaveState(SkillBtnState state) const { return (curState & static_cast<uint32_t>(state)) != 0; }

    void Update();

private:
    /// `lerpCostTime` is the duration of the interpolation between two reports, in seconds. The next report counts as
    /// late after `kOverdue` times this duration.
    static constexpr float lerpCostTime = 1, kOverdue = 1.2f;

    /// Selects the two reports to interpolate between. Returns false if there is only one.
    bool SelectReports();
    float PartLeft() const;
    void NotifyProgress(float left);
    void CompleteRefill(bool predicted);

    Ref<SkillItemView> _skillItem;
    OwnedDelegate<void(SkillItemView&, float)> _progressCallBack;
    OwnedDelegate<void(SkillItemView&)> _endCallBack;
    uint32_t curState = 0;
    int32_t _totalEnergyValue = 0, _curEnergyValue = 0, _recoverValueTime = 0;
    std::vector<float> _enerygyValuePerList;
    int32_t _indexValue = 0;
    /// Energy currently displayed.
    float lerpValue = 0;
    double lerpStartTime = 0;
    Tween mFillUp;
};

}  // namespace Quillory
