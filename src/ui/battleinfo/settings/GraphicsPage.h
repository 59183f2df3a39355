#pragma once

#include "engine/ui/widgets/Toggle.h"
#include "ui/battleinfo/settings/IngameSettingsView.h"
#include "ui/hud/common/UIController.h"

namespace Quillory {

/// The settings page for quality, frame rate, shadows and post-processing. If the player selects high settings, asks
/// for confirmation, because they may slow down the game.
class GraphicsPage final : public UIController<IngameSettingsView> {
public:
    static constexpr const char* Pref_IS_SHOW_GRAPHIC_TIPS = "Pref_Is_Show_Graphic_Tips";

    /// Applies the selected settings if they differ from the current ones.
    void SetGraphicSetting() const;

private:
    /// The two settings whose high levels must be confirmed.
    enum class Level { Quality, FrameRate };

    void Attach() override;

    void AddToggleListeners(const Ref<ToggleGroup>& group, Level level);
    void _onGraphicLevelChange(const std::string& name, Level level);
    void _onConfirmGraphicNotify(Level level, const std::string& name);
    void _onResetGraphicSetting(Level level);
    std::string& ConfirmedNameOf(Level level) { return level == Level::Quality ? m_lastGraphic : m_lastFps; }

    /// Names of the toggles that are selected again if the player doesn't confirm a higher quality or frame rate.
    std::string m_lastGraphic, m_lastFps;
};

}  // namespace Quillory
