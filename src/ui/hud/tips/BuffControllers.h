#pragma once

#include <deque>

#include "ui/hud/common/UIController.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {

struct CowBattleBuffEvent;
struct EnergyCellRefreshEvent;

/// Updates the player's row of buffs ten times per second. The buff at each index uses the cell at the same index. If a
/// buff isn't shown, its cell is hidden.
class BuffController final : public UIController<IngameBaseView> {
private:
    static constexpr double m_kUpdateIterval = 0.1;

    void Attach() override { m_kLastUpdateTime = 0; }
    void Tick() override;
    void refreshBuffGroupView();

    double m_kLastUpdateTime = 0;
};

/// Announces buffs gained by the player, one banner after another.
class CowBattleBuffController final : public UIController<IngameBaseView> {
private:
    struct BuffTips {
        /// Kind of banner, as a `PbProtocol::EBuffTipsType`.
        int32_t buffTipsType;
        int32_t buffTblId;
    };

    void Attach() override;
    void Tick() override;
    void AddBuff(const CowBattleBuffEvent& event);
    void OnEnergyCells(const EnergyCellRefreshEvent& event);
    void ShowTips(const BuffTips& tips);

    std::deque<BuffTips> buff;
    /// Real time in seconds of the last banner. Set to 0 when a buff is added, so that its banner appears immediately.
    double lastTime = 0;
    int32_t lastEnergyCellNum = 0;
};

}  // namespace Quillory
