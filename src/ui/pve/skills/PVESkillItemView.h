#pragma once

#include "engine/text/Label.h"
#include "engine/ui/graphics/Image.h"
#include "ui/hud/common/HudText.h"

namespace Quillory {

/// A slot that shows one of the player's skills or items, and its level. In the settings window, it also shows the
/// skill's share of the damage.
class PVESkillItemView final : public Component {
public:
    Ref<Image> m_kIcon;
    Ref<SceneObject> m_kLevel;
    Ref<Label> m_damageTxt;
    /// `m_damageContent` is the damage bar. `m_damageRoot` must be as wide as the full bar.
    Ref<RectTransform> m_damageContent, m_damageRoot;

    FIELDS(PVESkillItemView, m_kIcon, m_kLevel, m_damageTxt, m_damageContent, m_damageRoot)

    void CreateView();
    /// Empties the slot.
    void InitView();
    void UpdateInfo(int32_t level, const std::string& iconPath, int32_t maxLevel);
    void UpdateDamageInfo(int64_t damage, int64_t totalDamage);
    void CloseView() { m_kLvTxt = {}; }

private:
    HudText m_kLvTxt;
};

}  // namespace Quillory
