#pragma once

#include <optional>

#include "ui/battleinfo/settings/IngameSettingsView.h"
#include "ui/hud/common/UIController.h"

namespace Quillory {

class InitialWeaponComponent;

/// Reads the default button layout.
class SettingController final : public UIController<IngameSettingsView> {
public:
    /// Returns the content of the file DefaultTemplate.json in `Folders::PersistentData()`. Empty if there is no such
    /// file. The game never creates this file.
    static std::optional<std::string> _onOpenSettings();
};

/// The settings page for the monster mode. Pauses the battle, shows its statistics, and lets the player leave.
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

    bool mHasPausedBattle = false;
};

}  // namespace Quillory
