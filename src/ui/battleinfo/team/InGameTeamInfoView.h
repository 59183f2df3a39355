#pragma once

#include "engine/text/Label.h"
#include "engine/ui/graphics/Image.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// An entry of the team list: a teammate's name, health and respawn time.
class PlayerInfoView final : public Component {
public:
    Ref<Image> hpImg, spImg;
    /// Shown while the teammate is dead.
    Ref<SceneObject> reviveBG;
    Ref<AnimationOperation> reviveAnimation;

    FIELDS(PlayerInfoView, hpImg, spImg, reviveBG, reviveAnimation)

    Ref<Label> reviveTimeText, nameText;

    void CreateView();
    void CloseView() { reviveTimeText = nameText = nullptr; }
};

/// Lists the members of the player's team, and shows a marker over each teammate.
class InGameTeamInfoView final : public Component, public IUIView {
public:
    std::vector<Ref<PlayerInfoView>> playerInfoViews;
    std::vector<Ref<SceneObject>> teammatePosTips;
    /// Height of the markers; see `HudUtil::MarkerHeight`.
    float baseHeight = 1, rate = 0, friendTipsMinHeight = 1.3f, friendTipsMaxHeight = 5;

    FIELDS(InGameTeamInfoView, playerInfoViews, teammatePosTips, baseHeight, rate, friendTipsMinHeight,
           friendTipsMaxHeight)

    void CreateView(SceneObject& root) override;
    void DestroyView() override;
};

}  // namespace Quillory
