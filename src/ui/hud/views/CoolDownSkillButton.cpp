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
    // The offset is intended, but has no visible effect: `MoveDisplay` sets the time again when the display starts to
    // move.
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
    // Show this refill as completed: move the display from its current position to the end.
    constexpr float kFillUpSeconds = 1;
    mFillUp.Kill();
    mFillUp = Tween::Float(PartLeft(), 0, kFillUpSeconds, Bind<&CoolDownSkillButton::NotifyProgress>(this))
                  .SetEase(Ease::InOutQuad);

    // Start the next refill. It isn't displayed until the server has reported some energy for it, so it doesn't
    // interfere with the animation above.
    RestartDisplay(/*energy=*/0);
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

void CoolDownSkillButton::Update() {
    const bool isRefilling = HaveState(SkillBtnState::CoolDowning) && !HaveState(SkillBtnState::LockCD);
    if (!_skillItem || !isRefilling || _curEnergyValue == 0) return;
    const bool canMove = SelectReports();
    if (!canMove) return;

    const bool isReportLate = MoveDisplay();
    const float left = PartLeft();
    NotifyProgress(left);
    if (left <= 0.001 && _skillItem) CompleteRefill(/*isExtrapolated=*/isReportLate);
}

bool CoolDownSkillButton::MoveDisplay() {
    std::vector<float>& reports = _enerygyValuePerList;
    const float from = reports[_indexValue];
    float& to = reports[_indexValue + 1];
    // Reports that have arrived after `to`.
    const auto waitingReports = std::ssize(reports) - (_indexValue + 2);

    const bool isAtStart = lerpValue == from && lerpValue != to;
    if (isAtStart) lerpStartTime = Time::Now();
    // 1 at the time when the display should reach `to`, and the server should report the next value.
    float progress = static_cast<float>(Time::Now() - lerpStartTime) / lerpCostTime;
    // Leave `from` immediately. Otherwise, the next frame would start again.
    if (progress == 0) progress = 0.0001f;
    lerpValue = Lerp(from, to, progress);

    const bool isOverdue = progress > kOverdue;
    if (isOverdue && waitingReports == 1) {
        // The next report has arrived. `Lerp` may have missed `to` by a rounding error, so make both equal.
        to = lerpValue;
    } else if (isOverdue) {
        // The next report is late: continue at the speed of the refill. If several reports then arrive at once, the
        // display doesn't return to them, but continues like this until the refill is complete.
        const int32_t energyPerSecond = _recoverValueTime > 0 ? _totalEnergyValue / _recoverValueTime : 0;
        lerpValue = to + (progress - kOverdue) * static_cast<float>(energyPerSecond);
    }

    const bool hasArrived = lerpValue == to;
    if (hasArrived && waitingReports > 0) ++_indexValue;
    return isOverdue;
}

void CoolDownSkillButton::CompleteRefill(bool isExtrapolated) {
    const bool storesUses = maxUseCnt != 0;
    auto* skills = GetPlayerComponent<SkillComponent>();
    if (isExtrapolated && skills) {
        // The server hasn't reported the refill yet. Make the skill usable now, as the button shows. The energy of an
        // expendable skill stays as reported.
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
