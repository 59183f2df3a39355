#pragma once

#include "engine/ui/graphics/Image.h"
#include "ui/hud/common/HudText.h"

namespace Quillory {

/// Shows the remaining rounds on the reload button, and a countdown during a reload.
class MagazineGauge {
public:
    template <class View>
    void Bind(const View& view) {
        mCount = view.RemainCount;
        mSeconds = view.ReloadCDTime;
        mSpent = view.RemainCountMask;
        mProgress = view.ReloadCDImage;
    }

    /// Shows the remaining rounds of the local player's weapon.
    void DrawCurrent() const;
    void DrawRounds(int32_t left, int32_t size) const;
    void StartReload(float seconds) { totalReloadTime = leftReloadTime = seconds; }
    void Update();

private:
    HudText mCount, mSeconds;
    Ref<Image> mSpent, mProgress;
    float totalReloadTime = 0, leftReloadTime = 0;
};

}  // namespace Quillory
