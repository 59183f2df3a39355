#pragma once

#include <cstdint>

#include "engine/base/Delegate.h"

namespace Quillory {

/// A button's cooldown timer, in real time.
class CoolDownButton {
public:
    /// `updateCallback` receives the remaining whole seconds whenever they change. `progressCallBack` receives the
    /// remaining fraction on every update. `endCallBack` is called at the end. Any of them may be empty.
    CoolDownButton(OwnedDelegate<void(int32_t)> updateCallback, OwnedDelegate<void(float)> progressCallBack,
                   OwnedDelegate<void()> endCallBack);

    float m_CoolDownTotalTime = 0;

    void StartCD(float totalTime);
    /// Stops the timer without calling `endCallBack`.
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
