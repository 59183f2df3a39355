#pragma once

#include "engine/animation/Animation.h"
#include "engine/text/Label.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// The clock at the top of the screen, and messages about the rounds of the monster mode.
class IngameTopBattleInfoView final : public Component, public IUIView {
public:
    /// `CreateView` searches for those elements that the window's object template doesn't set.
    Ref<Label> TimeText, VictoryTimeText, GuideTipText;
    Ref<SceneObject> TimeRoot, GuideTipRoot;
    Ref<AnimationOperation> windowAnimation;
    /// When `footballRushHour` seconds remain, the rush hour (the last phase of a football match) is announced. The
    /// clock turns red when fewer than `changeColorTime` seconds remain.
    int32_t footballRushHour = 60, changeColorTime = 60;
    /// `pveTipShowTime` is how long a round message is visible; `pveTipShowTime2` is the delay between the end of a
    /// round and its message. Both are in seconds.
    int32_t pveTipShowTime = 5, pveTipShowTime2 = 5;
    Ref<Animation> m_kRushTimeAnimation;

    FIELDS(IngameTopBattleInfoView, TimeText, VictoryTimeText, GuideTipText, TimeRoot, GuideTipRoot, windowAnimation,
           footballRushHour, changeColorTime, pveTipShowTime, pveTipShowTime2, m_kRushTimeAnimation)

    void CreateView(SceneObject& root) override;
    void DestroyView() override {}
};

}  // namespace Quillory
