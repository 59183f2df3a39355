#pragma once

#include "engine/animation/Animation.h"
#include "engine/text/Label.h"
#include "engine/ui/graphics/Image.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// What a battle is about, told at its start; and the count-down of a race.
class IngameOpenAnimationView final : public Component, public IUIView {
public:
    /// The panels of team modes, of the others, and of the count-down.
    Ref<Animation> TargetTips, Battle_TargetTips, CountDownTips;
    Ref<Image> PVERankImg;
    /// The pictures of the game modes, by the mode's number.
    std::vector<Ref<SceneObject>> modelImage;
    /// The digits of the count-down, from 1.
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
