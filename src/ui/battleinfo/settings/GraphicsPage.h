#pragma once

#include "engine/ui/widgets/Toggle.h"
#include "ui/battleinfo/settings/IngameSettingsView.h"
#include "ui/hud/common/UIController.h"

namespace Quillory {

/// The choices of quality, frame rate, shadows and post-processing. A costly one is asked about first.
class GraphicsPage final : public UIController<IngameSettingsView> {
public:
    static constexpr const char* Pref_IS_SHOW_GRAPHIC_TIPS = "Pref_Is_Show_Graphic_Tips";

    /// Applies the chosen settings, if they differ from what holds.
    void SetGraphicSetting() const;

private:
    void Attach() override;

    void Watch(const Ref<ToggleGroup>& group, bool isGraphic);
    void _onGraphicLevelChange(const std::string& name, bool isGraphic);
    void _onConfirmGraphicNotify(bool isGraphic, const std::string& name);
    void _onResetGraphicSetting(bool isGraphic);
    std::string& LastOf(bool isGraphic) { return isGraphic ? m_lastGraphic : m_lastFps; }

    /// The names of the quality and of the frame rate that were last accepted.
    std::string m_lastGraphic, m_lastFps;
};

}  // namespace Quillory
