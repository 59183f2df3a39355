#pragma once

#include "engine/animation/Animation.h"
#include "engine/text/Label.h"
#include "engine/ui/graphics/Image.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// The panels that explain the goal when a battle starts, and the countdown of a race.
class IngameOpenAnimationView final : public Component, public IUIView {
public:
    /// `TargetTips` is the panel for modes with two teams, `Battle_TargetTips` the panel for other modes, and
    /// `CountDownTips` the panel for the countdown.
    Ref<Animation> TargetTips, Battle_TargetTips, CountDownTips;
    Ref<Image> PVERankImg;
    /// The images of the game modes, by mode ID.
    std::vector<Ref<SceneObject>> modelImage;
    /// The digits of the countdown, starting with 1.
    std::vector<Ref<Transform>> CountDownTipsText;

    FIELDS(IngameOpenAnimationView, TargetTips, Battle_TargetTips, CountDownTips, PVERankImg, modelImage,
           CountDownTipsText)

    Ref<Label> TipsTitle, TipsContent, TipsName, Battle_TipsTitle, Battle_TipsContent, PVERankName;

    void CreateView(SceneObject& root) override;
    void DestroyView() override;
};

/// The banners "waiting" and "go".
class IngameOpenShowView final : public Component, public IUIView {
public:
    Ref<SceneObject> m_kWaitTipObj, m_kBattleStartTipObj;
    Ref<Animation> m_kStartAnimation;

    FIELDS(IngameOpenShowView, m_kWaitTipObj, m_kBattleStartTipObj, m_kStartAnimation)

    void CreateView(SceneObject&) override {}
    void DestroyView() override {}
};

}  // namespace Quillory
