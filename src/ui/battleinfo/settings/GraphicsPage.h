#pragma once

#include "engine/ui/widgets/Toggle.h"
#include "ui/battleinfo/settings/IngameSettingsView.h"
#include "ui/hud/common/UIController.h"

namespace Quillory {

/// The settings page for quality, frame rate, shadows and post-processing. The player must confirm demanding settings.
class GraphicsPage final : public UIController<IngameSettingsView> {
public:
    static constexpr const char* Pref_IS_SHOW_GRAPHIC_TIPS = "Pref_Is_Show_Graphic_Tips";

    /// Applies the selected settings if they differ from the current ones.
    void SetGraphicSetting() const;

private:
    void Attach() override;

    void AddToggleListeners(const Ref<ToggleGroup>& group, bool isGraphic);
    void _onGraphicLevelChange(const std::string& name, bool isGraphic);
    void _onConfirmGraphicNotify(bool isGraphic, const std::string& name);
    void _onResetGraphicSetting(bool isGraphic);
    std::string& LastOf(bool isGraphic) { return isGraphic ? m_lastGraphic : m_lastFps; }

    /// Names of the toggles for the quality and the frame rate that the player confirmed last.
    std::string m_lastGraphic, m_lastFps;
};

}  // namespace Quillory
