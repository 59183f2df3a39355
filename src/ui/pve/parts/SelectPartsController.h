#pragma once

#include "ui/hud/common/UIController.h"
#include "ui/pve/parts/PartsView.h"

namespace Quillory {

struct PveExpEvent;

/// The offer of the first generation. The server hears of its pause, and its answer ends it.
class SelectPartsController final : public UIController<PartsView> {
public:
    void OnHide() override;

    void ShowSelectParts();
    void CloseSelectParts();

private:
    void SetUp() override;
    void Attach() override;
    void Tick() override;

    void SetSelectNodeOpen(bool open);
    bool _onRefreshParts();
    static void RestoreGame(bool bPause);
    void OnPveExpEvent(const PveExpEvent& told);

    bool _isSelectNodeOpen = false;
    /// Seconds in which the bar of the offer fills, and the real time at which it began.
    float selectTime = 10;
    double showTime = 0;
    int32_t pveLevel = 1;
};

}  // namespace Quillory
