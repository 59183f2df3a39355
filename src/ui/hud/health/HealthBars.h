#pragma once

#include "ui/hud/common/UIController.h"
#include "ui/hud/models/PlayerDataModel.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {

struct HpChangeEvent;
struct SetSubControllerInfoEvent;
struct SubControllerTimeChangeEvent;

/// The player's health or shield, and the dial of what he steers.
class HealthBars final : public UIController<IngameBaseView> {
public:
    explicit HealthBars(std::shared_ptr<PlayerDataModel> players) : m_PlayerDataModel(std::move(players)) {}

private:
    void SetUp() override;
    void Attach() override;

    void OnHpChange(const HpChangeEvent& told);
    void OnRecover(const EvtParam& told);
    void ShowOwnHealth();
    void UpdateHpBar(int32_t max, int32_t now);
    void UpdataSpBar(int32_t max, int32_t now);
    void SetSubControllerHp(const HpChangeEvent& told);
    void SetSubControllerSlider(const SubControllerTimeChangeEvent& told);
    void SetSubControllerInfo(const SetSubControllerInfoEvent& told);

    std::shared_ptr<PlayerDataModel> m_PlayerDataModel;
    /// Which of its three sprites the health bar has, from 0 for the fullest on.
    int32_t hpLevel = -1;
};

}  // namespace Quillory
