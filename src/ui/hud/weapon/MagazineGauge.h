#pragma once

#include "engine/ui/graphics/Image.h"
#include "ui/hud/common/HudText.h"

namespace Quillory {

/// The rounds and the count-down of a reload, on the reload button of a main window.
class MagazineGauge {
public:
    template <class View>
    void Bind(const View& view) {
        mCount = view.RemainCount;
        mSeconds = view.ReloadCDTime;
        mSpent = view.RemainCountMask;
        mProgress = view.ReloadCDImage;
    }

    /// Draws the rounds of the local player's weapon.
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
