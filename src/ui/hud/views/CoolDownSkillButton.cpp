#include "ui/hud/views/CoolDownSkillButton.h"

#include "battle/BattleWorld.h"
#include "battle/combat/skills/SkillComponent.h"
#include "engine/time/Time.h"
#include "protocol/messages/Enums.h"
#include "ui/hud/views/SkillItemView.h"

namespace Quillory {

CoolDownSkillButton::CoolDownSkillButton(SkillItemView* skillItem,
                                         OwnedDelegate<void(SkillItemView&, float)> progressCallBack,
                                         OwnedDelegate<void(SkillItemView&)> endCallBack)
    : _skillItem(skillItem), _progressCallBack(std::move(progressCallBack)), _endCallBack(std::move(endCallBack)) {}

void CoolDownSkillButton::StartCD(int32_t totalEnergyValue, int32_t recoverValueTime, float curEnergyNum) {
    AddState(SkillBtnState::CoolDowning);
    ResetLockCD();
    _totalEnergyValue = totalEnergyValue;
    _recoverValueTime = recoverValueTime;
    RestartDisplay(curEnergyNum);
    // This small offset is intended, although it has no visible effect.
    lerpStartTime = Time::Now() - 0.00001;
}

void CoolDownSkillButton::RestartDisplay(float energy) {
    _curEnergyValue = ToInt(energy);
    _enerygyValuePerList.assign(1, energy);
    _indexValue = 0;
    lerpValue = energy;
}

void CoolDownSkillButton::SetCurEnergyValue(int32_t value) {
    // While the skill has no energy, ignore further values of 0 from the server. Otherwise, the displayed energy could
    // jump ahead when the refill begins.
    if (value == 0 && _enerygyValuePerList == std::vector<float>{0}) return;
    _enerygyValuePerList.push_back(static_cast<float>(value));
    _curEnergyValue = value;
}

float CoolDownSkillButton::GetCurEnergyValue() const {
    const bool isValid = _indexValue >= 0 && _indexValue < std::ssize(_enerygyValuePerList);
    return isValid && HaveState(SkillBtnState::CoolDowning) ? _enerygyValuePerList[_indexValue] : 0;
}

void CoolDownSkillButton::ResetCD() {
    RemoveState(SkillBtnState::CoolDowning);
    _curEnergyValue = _totalEnergyValue;
}

void CoolDownSkillButton::SkillCdEnd() {
    RemoveState(SkillBtnState::CoolDowning);
    if (_skillItem) _endCallBack(*_skillItem);
}

void CoolDownSkillButton::ClearCacheData() {
    // Move the display from its current position to the end.
    constexpr float kFillUpSeconds = 1;
    mFillUp.Kill();
    mFillUp = Tween::Float(PartLeft(), 0, kFillUpSeconds, Bind<&CoolDownSkillButton::NotifyProgress>(this))
                  .SetEase(Ease::InOutQuad);

    // Start the next refill.
    RestartDisplay(0);
    lerpStartTime = Time::Now();
}

double CoolDownSkillButton::SecondsUnreported() const {
    const bool waits = HaveState(SkillBtnState::CoolDowning) && !HaveState(SkillBtnState::LockCD);
    return waits && _enerygyValuePerList.size() == 1 ? Time::Now() - lerpStartTime : 0;
}

bool CoolDownSkillButton::SelectReports() {
    const auto last = static_cast<int32_t>(_enerygyValuePerList.size()) - 1;
    if (last < 1) return false;
    _indexValue = std::clamp(_indexValue, 0, last - 1);
    return true;
}

float CoolDownSkillButton::PartLeft() const {
    return _totalEnergyValue > 0 ? 1 - lerpValue / static_cast<float>(_totalEnergyValue) : 0;
}

void CoolDownSkillButton::NotifyProgress(float left) {
    if (_skillItem) _progressCallBack(*_skillItem, left);
}

// Moves the display from one reported energy value (`from`) to the next (`to`), in `lerpCostTime` seconds. This is a
// segment. It is over as soon as the display shows exactly `to`. If the server's next report is late, the display
// continues at the speed at which the skill refills.
void CoolDownSkillButton::Update() {
    const bool isRefilling = HaveState(SkillBtnState::CoolDowning) && !HaveState(SkillBtnState::LockCD);
    if (!_skillItem || !isRefilling || _curEnergyValue == 0 || !SelectReports()) return;

    std::vector<float>& reports = _enerygyValuePerList;
    const float from = reports[_indexValue];
    float& to = reports[_indexValue + 1];
    const bool isSegmentNew = lerpValue == from && lerpValue != to;
    if (isSegmentNew) lerpStartTime = Time::Now();
    float progress = static_cast<float>(Time::Now() - lerpStartTime) / lerpCostTime;
    // Leave `from` in the first frame. Otherwise, the segment would seem to be new in every frame, and never end.
    if (progress == 0) progress = 0.0001f;
    lerpValue = Lerp(from, to, progress);

    const bool isOverdue = progress > kOverdue;
    const auto reportsAfterSegment = std::ssize(reports) - (_indexValue + 2);
    if (isOverdue && reportsAfterSegment == 1) {
        // End this segment, and continue with the next one. `Lerp` may have missed `to` by a rounding error.
        to = lerpValue;
    } else if (isOverdue) {
        // Extrapolate. Usually, this means that the next report is late.
        const int32_t energyPerSecond = _recoverValueTime > 0 ? _totalEnergyValue / _recoverValueTime : 0;
        lerpValue = to + (progress - kOverdue) * static_cast<float>(energyPerSecond);
    }
    // If there is no next segment yet, stay at the end of this one.
    const bool isSegmentOver = lerpValue == to;
    if (isSegmentOver && reportsAfterSegment > 0) ++_indexValue;

    const float left = PartLeft();
    NotifyProgress(left);
    if (left <= 0.001 && _skillItem) CompleteRefill(isOverdue);
}

void CoolDownSkillButton::CompleteRefill(bool isExtrapolated) {
    const bool storesUses = maxUseCnt != 0;
    auto* skills = GetPlayerComponent<SkillComponent>();
    if (isExtrapolated && skills) {
        // The server hasn't reported the refill yet. Make the skill usable now, as the button shows.
        const auto slot = _skillItem->Slot();
        if (slot == PbProtocol::ESkillSlotType_Weapon) skills->SetEnergyNum(_totalEnergyValue, slot);
        if (storesUses) skills->SetUseCnt(skills->GetCanUseNum(slot) + 1, slot);
    }

    // This also changes `canUseCnt`.
    if (storesUses) _skillItem->SetBtnCanUseCnt(canUseCnt + 1);
    const bool needsAnotherRefill = storesUses && canUseCnt < maxUseCnt;
    if (needsAnotherRefill) {
        ClearCacheData();
    } else {
        SkillCdEnd();
    }
}

}  // namespace Quillory
