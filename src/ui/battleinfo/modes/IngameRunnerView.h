#pragma once

#include "engine/ui/graphics/Image.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/hud/common/HudText.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// The elements of the race's window. Place i of each list but `rankNums` belongs to the i-th other runner.
class IngameRunnerView final : public Component, public IUIView {
public:
    Ref<Transform> fullEffectRoot;
    Ref<AnimationOperation> windowAnimation;
    Ref<SceneObject> JumpBtn, SprintBtn, tempSkillBtn;
    Ref<Image> sprintChargeImg, tempSkillImg;
    /// Covers the button of the sprint until its charge is full.
    Ref<SceneObject> sprintMaskImg;
    Ref<SceneObject> m_buffTimeObj;
    Ref<Image> m_buffTimeSlider, m_buffTimeIcon;

    /// The markers on the track, and its ends.
    Ref<Transform> selfChargeTransform;
    std::vector<Ref<Transform>> otherChargeTransform;
    Ref<Image> selfIcon;
    std::vector<Ref<Image>> otherIcons;
    Vector3 beginTransformPos, endTransformPos;
    /// Metres of the track, from x = 0 to the finish.
    float pathLength = 755;
    /// The badges of the ranks, from the first.
    std::vector<Ref<Transform>> rankNums;

    /// The tips over the other runners, each with a "Num" and a "Name".
    std::vector<Ref<Transform>> runnerPosTips;
    std::vector<HudText> runnerDisTips, runnerNameTips;
    std::vector<Ref<Image>> runnerIcons;
    std::string distanceFormat = "{0}米";
    /// The height of the tips over the other runners: see `HudUtil::MarkerHeight`.
    float baseHeight = 1, rate = 0, friendTipsMinHeight = 1.3f, friendTipsMaxHeight = 5;

    FIELDS(IngameRunnerView, fullEffectRoot, windowAnimation, JumpBtn, SprintBtn, tempSkillBtn, sprintChargeImg,
           tempSkillImg, sprintMaskImg, m_buffTimeObj, m_buffTimeSlider, m_buffTimeIcon, selfChargeTransform,
           otherChargeTransform, selfIcon, otherIcons, beginTransformPos, endTransformPos, pathLength, rankNums,
           runnerPosTips, runnerIcons, distanceFormat, baseHeight, rate, friendTipsMinHeight, friendTipsMaxHeight)

    void CreateView(SceneObject& root) override;
    void DestroyView() override;
};

}  // namespace Quillory
