#pragma once

#include "engine/animation/Animation.h"
#include "engine/text/Label.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// The match's clock at the top of the screen, and the tip of a round of the monster mode.
class IngameTopBattleInfoView final : public Component, public IUIView {
public:
    /// Texts and roots that are found by their paths where the template leaves them out.
    Ref<Label> TimeText, VictoryTimeText, GuideTipText;
    Ref<SceneObject> TimeRoot, GuideTipRoot;
    Ref<AnimationOperation> windowAnimation;
    /// Seconds left at which the rush hour is told, and below which the clock is red.
    int32_t footballRushHour = 60, changeColorTime = 60;
    /// Seconds for which a round's tip stays, and from a round's end to its tip.
    int32_t pveTipShowTime = 5, pveTipShowTime2 = 5;
    Ref<Animation> m_kRushTimeAnimation;

    FIELDS(IngameTopBattleInfoView, TimeText, VictoryTimeText, GuideTipText, TimeRoot, GuideTipRoot, windowAnimation,
           footballRushHour, changeColorTime, pveTipShowTime, pveTipShowTime2, m_kRushTimeAnimation)

    void CreateView(SceneObject& root) override;
    void DestroyView() override {}
};

}  // namespace Quillory
