#pragma once

#include <cstdint>

#include "engine/base/Delegate.h"

namespace Quillory {

/// A timer of seconds for a button, on real time.
class CoolDownButton {
public:
    /// The callbacks get the whole seconds that are left whenever those change, the part that is left, and the end.
    /// Each may be empty.
    CoolDownButton(OwnedDelegate<void(int32_t)> updateCallback, OwnedDelegate<void(float)> progressCallBack,
                   OwnedDelegate<void()> endCallBack);

    float m_CoolDownTotalTime = 0;

    void StartCD(float totalTime);
    /// Stops the timer, and tells nobody.
    void ResetCD() { m_IsCoolDowning = false; }
    bool IsCD() const { return m_IsCoolDowning; }
    void Update();

private:
    double m_StartCDTime = 0;
    int32_t m_SkillCDValue = 0;
    bool m_IsCoolDowning = false;
    OwnedDelegate<void(int32_t)> _timeChangeCallBack;
    OwnedDelegate<void(float)> _progressCallBack;
    OwnedDelegate<void()> _endCallBack;
};

}  // namespace Quillory
