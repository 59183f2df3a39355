#pragma once

#include "engine/animation/Animation.h"
#include "engine/text/Label.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// The clock at the top of the screen, and the messages about the rounds of the monster mode.
class IngameTopBattleInfoView final : public Component, public IUIView {
public:
    /// If the template doesn't assign these texts, they are found by their paths.
    Ref<Label> TimeText, VictoryTimeText, GuideTipText;
    Ref<SceneObject> TimeRoot, GuideTipRoot;
    Ref<AnimationOperation> windowAnimation;
    /// The rush hour is announced when `footballRushHour` seconds are left. The clock is red when less than
    /// `changeColorTime` seconds are left.
    int32_t footballRushHour = 60, changeColorTime = 60;
    /// `pveTipShowTime` is how long a message about a round is visible, `pveTipShowTime2` the time between the end of a
    /// round and the message about it. Both are in seconds.
    int32_t pveTipShowTime = 5, pveTipShowTime2 = 5;
    Ref<Animation> m_kRushTimeAnimation;

    FIELDS(IngameTopBattleInfoView, TimeText, VictoryTimeText, GuideTipText, TimeRoot, GuideTipRoot, windowAnimation,
           footballRushHour, changeColorTime, pveTipShowTime, pveTipShowTime2, m_kRushTimeAnimation)

    void CreateView(SceneObject& root) override;
    void DestroyView() override {}
};

}  // namespace Quillory
