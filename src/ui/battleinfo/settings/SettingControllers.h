#pragma once

#include <optional>

#include "ui/battleinfo/settings/IngameSettingsView.h"
#include "ui/hud/common/UIController.h"

namespace Quillory {

class InitialWeaponComponent;

/// Knows the file of the buttons' default layout.
class SettingController final : public UIController<IngameSettingsView> {
public:
    /// The text of that file; none is delivered with the game.
    static std::optional<std::string> _onOpenSettings();
};

/// The page of the monster mode: pauses the battle, sums it up, and offers the way out.
class PVESettingController final : public UIController<IngameSettingsView> {
public:
    void OnHide() override;

private:
    void SetUp() override { m_View->CreatePVESkillItem(); }
    void Attach() override;
    void Tick() override;

    void UpdateView() const;
    void ShowParts(const InitialWeaponComponent& weapon) const;
    void ShowExitNotify();

    bool mPauses = false;
};

}  // namespace Quillory
