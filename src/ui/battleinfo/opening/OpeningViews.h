#pragma once

#include "engine/animation/Animation.h"
#include "engine/text/Label.h"
#include "engine/ui/graphics/Image.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// The panels that explain the goal at the start of a battle, and the countdown to a race.
class IngameOpenAnimationView final : public Component, public IUIView {
public:
    /// `TargetTips` is shown in modes with two teams, `Battle_TargetTips` in other modes, and `CountDownTips` during
    /// the countdown.
    Ref<Animation> TargetTips, Battle_TargetTips, CountDownTips;
    Ref<Image> PVERankImg;
    /// Game mode images, by mode ID.
    std::vector<Ref<SceneObject>> modelImage;
    /// The digits of the countdown: 1, 2, 3 and so on.
    std::vector<Ref<Transform>> CountDownTipsText;

    FIELDS(IngameOpenAnimationView, TargetTips, Battle_TargetTips, CountDownTips, PVERankImg, modelImage,
           CountDownTipsText)

    Ref<Label> TipsTitle, TipsContent, TipsName, Battle_TipsTitle, Battle_TipsContent, PVERankName;

    void CreateView(SceneObject& root) override;
    void DestroyView() override;
};

/// The "waiting" and "go" banners.
class IngameOpenShowView final : public Component, public IUIView {
public:
    Ref<SceneObject> m_kWaitTipObj, m_kBattleStartTipObj;
    Ref<Animation> m_kStartAnimation;

    FIELDS(IngameOpenShowView, m_kWaitTipObj, m_kBattleStartTipObj, m_kStartAnimation)

    void CreateView(SceneObject&) override {}
    void DestroyView() override {}
};

}  // namespace Quillory
