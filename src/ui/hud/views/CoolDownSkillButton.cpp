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
    _curEnergyValue = ToInt(curEnergyNum);
    _enerygyValuePerList.assign(1, curEnergyNum);
    _indexValue = 0;
    lerpValue = curEnergyNum;
    lerpStartTime = Time::Now() - 0.00001;
}

void CoolDownSkillButton::SetCurEnergyValue(int32_t value) {
    // While the skill has no energy, ignore further values of 0 from the server. Otherwise, the displayed energy could
    // jump ahead when the refill begins.
    if (value == 0 && _enerygyValuePerList == std::vector<float>{0}) return;
    _enerygyValuePerList.push_back(static_cast<float>(value));
    _curEnergyValue = value;
}

float CoolDownSkillButton::GetCurEnergyValue() const {
    const bool known = _indexValue >= 0 && _indexValue < std::ssize(_enerygyValuePerList);
    return known && HaveState(SkillBtnState::CoolDowning) ? _enerygyValuePerList[_indexValue] : 0;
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
    mFillUp.Kill();
    mFillUp = Tween::Float(PartLeft(), 0, 1, Bind<&CoolDownSkillButton::NotifyProgress>(this)).SetEase(Ease::InOutQuad);
    _curEnergyValue = 0;
    _enerygyValuePerList.assign(1, 0);
    _indexValue = 0;
    lerpValue = 0;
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
    const bool runs = HaveState(SkillBtnState::CoolDowning) && !HaveState(SkillBtnState::LockCD);
    if (!_skillItem || !runs || _curEnergyValue == 0 || !SelectReports()) return;

    auto& reports = _enerygyValuePerList;
    const float from = reports[_indexValue];
    float& to = reports[_indexValue + 1];
    if (lerpValue == from && lerpValue != to) lerpStartTime = Time::Now();
    float progress = static_cast<float>(Time::Now() - lerpStartTime) / lerpCostTime;
    if (progress == 0) progress = 0.0001f;
    lerpValue = Lerp(from, to, progress);

    const bool overdue = progress > kOverdue;
    if (overdue && std::ssize(reports) == _indexValue + 3) {
        to = lerpValue;
    } else if (overdue) {
        const int32_t rate = _recoverValueTime > 0 ? _totalEnergyValue / _recoverValueTime : 0;
        lerpValue = to + (progress - kOverdue) * static_cast<float>(rate);
    }
    if (lerpValue == to) ++_indexValue;

    const float left = PartLeft();
    NotifyProgress(left);
    if (left <= 0.001 && _skillItem) CompleteRefill(overdue);
    if (_indexValue > 0 && std::ssize(reports) == _indexValue + 1) --_indexValue;
}

void CoolDownSkillButton::CompleteRefill(bool predicted) {
    const GameEntity* player = LocalPlayer();
    if (auto* skills = predicted && player ? player->GetComponent<SkillComponent>() : nullptr) {
        const auto slot = _skillItem->Slot();
        if (slot == PbProtocol::ESkillSlotType_Weapon) skills->SetEnergyNum(_totalEnergyValue, slot);
        if (maxUseCnt != 0) skills->SetUseCnt(skills->GetCanUseNum(slot) + 1, slot);
    }
    if (maxUseCnt != 0) _skillItem->SetBtnCanUseCnt(canUseCnt + 1);
    if (maxUseCnt == 0 || canUseCnt >= maxUseCnt) SkillCdEnd();
    else ClearCacheData();
}

}  // namespace Quillory
