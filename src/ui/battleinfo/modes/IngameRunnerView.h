#pragma once

#include "engine/ui/graphics/Image.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/hud/common/HudText.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// The elements of the parkour window. All lists except `rankNums` have one entry for each of the other runners.
class IngameRunnerView final : public Component, public IUIView {
public:
    Ref<Transform> fullEffectRoot;
    Ref<AnimationOperation> windowAnimation;
    Ref<SceneObject> JumpBtn, SprintBtn, tempSkillBtn;
    Ref<Image> sprintChargeImg, tempSkillImg;
    /// Covers the sprint button until the sprint is fully charged.
    Ref<SceneObject> sprintMaskImg;
    Ref<SceneObject> m_buffTimeObj;
    Ref<Image> m_buffTimeSlider, m_buffTimeIcon;

    /// The local player's marker on the track.
    Ref<Transform> selfChargeTransform;
    /// The other runners' markers on the track.
    std::vector<Ref<Transform>> otherChargeTransform;
    Ref<Image> selfIcon;
    std::vector<Ref<Image>> otherIcons;
    /// Position of a runner's marker at the start of the race, and at the finish.
    Vector3 beginTransformPos, endTransformPos;
    /// Length of the track in metres. The track starts at x = 0.
    float pathLength = 755;
    /// Rank badges, starting with rank 1.
    std::vector<Ref<Transform>> rankNums;

    /// Markers over the other runners. Each needs child objects named "Num" and "Name".
    std::vector<Ref<Transform>> runnerPosTips;
    std::vector<HudText> runnerDisTips, runnerNameTips;
    std::vector<Ref<Image>> runnerIcons;
    std::string distanceFormat = "{0}米";
    /// Height of the markers over the other runners; see `HudUtil::MarkerHeight`.
    float baseHeight = 1, rate = 0, friendTipsMinHeight = 1.3f, friendTipsMaxHeight = 5;

    FIELDS(IngameRunnerView, fullEffectRoot, windowAnimation, JumpBtn, SprintBtn, tempSkillBtn, sprintChargeImg,
           tempSkillImg, sprintMaskImg, m_buffTimeObj, m_buffTimeSlider, m_buffTimeIcon, selfChargeTransform,
           otherChargeTransform, selfIcon, otherIcons, beginTransformPos, endTransformPos, pathLength, rankNums,
           runnerPosTips, runnerIcons, distanceFormat, baseHeight, rate, friendTipsMinHeight, friendTipsMaxHeight)

    void CreateView(SceneObject& root) override;
    void DestroyView() override;
};

}  // namespace Quillory
