#pragma once

#include "engine/scene/SceneObject.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/hud/common/HudText.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// The scoreboard's elements. `CreateView` finds them by their paths.
class BattleInfoView final : public IUIView, public Tracked {
public:
    Ref<SceneObject> Button_Mask;
    HudText Txt_MapInfo_MapName, Txt_BattleInfo_RuleContent;
    /// Parents of the rows: one for the player's team, the other for the enemies.
    Ref<SceneObject> BattleContent_Blue, BattleContent_Red;
    Ref<AnimationOperation> animation;

    void CreateView(SceneObject& root) override;
    void DestroyView() override {}
};

}  // namespace Quillory
