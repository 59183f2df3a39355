#pragma once

#include "ui/hud/common/UIController.h"
#include "ui/hud/models/PlayerDataModel.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {

struct HpChangeEvent;
struct SetSubControllerInfoEvent;
struct SubControllerTimeChangeEvent;

/// Shows the player's health or shield, and the remaining time and health of the drone or vehicle that the player
/// controls.
class HealthBars final : public UIController<IngameBaseView> {
public:
    explicit HealthBars(std::shared_ptr<PlayerDataModel> players) : m_PlayerDataModel(std::move(players)) {}

private:
    void SetUp() override;
    void Attach() override;

    void OnHpChange(const HpChangeEvent& event);
    void OnRecover(const EvtParam& event);
    void ShowOwnHealth();
    void ShowHealth(const HpChangeEvent& health);
    void UpdateHpBar(int32_t max, int32_t now);
    void UpdataSpBar(int32_t max, int32_t now);
    void SetSubControllerHp(const HpChangeEvent& event);
    void SetSubControllerSlider(const SubControllerTimeChangeEvent& event);
    void SetSubControllerInfo(const SetSubControllerInfoEvent& event);

    std::shared_ptr<PlayerDataModel> m_PlayerDataModel;
    /// Current sprite of the health bar: 0 for high health, 1 for medium, 2 for low; -1 before the first update.
    int32_t hpLevel = -1;
};

}  // namespace Quillory
