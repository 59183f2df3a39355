#include "ui/hud/buttons/CoolDownButton.h"

#include "engine/math/Numbers.h"
#include "engine/time/Time.h"
#include "ui/hud/common/HudUtil.h"

namespace Quillory {

CoolDownButton::CoolDownButton(OwnedDelegate<void(int32_t)> updateCallback, OwnedDelegate<void(float)> progressCallBack,
                               OwnedDelegate<void()> endCallBack)
    : _timeChangeCallBack(std::move(updateCallback)),
      _progressCallBack(std::move(progressCallBack)),
      _endCallBack(std::move(endCallBack)) {}

void CoolDownButton::StartCD(float totalTime) {
    m_CoolDownTotalTime = totalTime;
    m_StartCDTime = Time::RealtimeSinceStartup();
    m_IsCoolDowning = true;
}

void CoolDownButton::Update() {
    if (!m_IsCoolDowning) return;
    const double secondsLeft = m_CoolDownTotalTime - (Time::RealtimeSinceStartup() - m_StartCDTime);
    const int32_t left = ToInt(std::ceil(secondsLeft));
    if (std::exchange(m_SkillCDValue, left) != left) _timeChangeCallBack(left);
    _progressCallBack(HudUtil::Ratio(secondsLeft, m_CoolDownTotalTime));
    if (left > 0) return;
    m_IsCoolDowning = false;
    _endCallBack();
}

}  // namespace Quillory
