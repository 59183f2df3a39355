#include "ui/battleinfo/scoreboard/PlayerIconInformation.h"

#include "engine/scene/ComponentClass.h"
#include "engine/text/Label.h"
#include "ui/framework/helpers/LayoutHelpers.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

// Finds the elements of each player's icon.
void PlayerIconInformation::CreateView(SceneObject&) {
    m_NodeTransform.clear();
    m_PlayerName.clear();
    m_HeadBg = m_LeftWeaponIcon = m_RightWeaponIcon = {};
    if (!m_IconGroup) return;
    for (Transform* node : m_IconGroup->GetTransform().Children()) {
        const SceneObject* icon = &node->Object();
        m_NodeTransform.emplace_back(node);
        m_PlayerName.push_back(HudText::Find(icon, "name"));
        m_LeftWeaponIcon.emplace_back(HudUtil::Find<Image>(icon, "weapon_icon/left"));
        m_RightWeaponIcon.emplace_back(HudUtil::Find<Image>(icon, "weapon_icon/right"));
        m_HeadBg.emplace_back(HudUtil::Find<Image>(icon, "Player_bg"));
    }
}

void PlayerIconInformation::InitBGSize() {
    constexpr float kMargins = 300;
    ResetHorizontalLayoutSize(m_IconGroup.Get(), true);
    if (m_Rect) m_Rect->SetSizeDelta({GetRectTfWidth(m_IconGroup.Get()) + kMargins, m_Rect->SizeDelta().y});
}

/// Currently unused. Contains the label for the highest number of fish in the fishing mode.
class MaxFishInfomationView final : public Component {
public:
    Ref<Label> fishCount;

    FIELDS(MaxFishInfomationView, fishCount)
};

REGISTER_COMPONENT(PlayerIconInformation)
REGISTER_COMPONENT(MaxFishInfomationView)

}  // namespace Quillory
