#pragma once

#include "engine/ui/RectTransform.h"
#include "engine/ui/graphics/Image.h"
#include "ui/hud/common/HudText.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// A row of player icons, with a background that adapts to its width.
class PlayerIconInformation final : public Component, public IUIView {
public:
    Ref<RectTransform> m_Rect;
    Ref<SceneObject> m_IconGroup;

    FIELDS(PlayerIconInformation, m_Rect, m_IconGroup)

    /// Elements of the player icons. The icons are the children of `m_IconGroup`; each list has one entry per icon.
    std::vector<Ref<Transform>> m_NodeTransform;
    std::vector<HudText> m_PlayerName;
    std::vector<Ref<Image>> m_HeadBg, m_LeftWeaponIcon, m_RightWeaponIcon;

    void CreateView(SceneObject& root) override;
    void DestroyView() override {}
    void InitBGSize();
};

}  // namespace Quillory
