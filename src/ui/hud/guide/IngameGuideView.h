#pragma once

#include "engine/animation/Animation.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/widgets/Button.h"
#include "engine/ui/widgets/Slider.h"
#include "engine/ui/widgets/Toggle.h"
#include "ui/framework/listeners/MyJoystick.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/framework/states/TagStateOperation.h"
#include "ui/hud/common/FPS.h"
#include "ui/hud/common/IUIView.h"
#include "ui/hud/views/Button_CD.h"

namespace Quillory {

/// The panel for choosing between auto-fire and manual fire.
class ShootGuideView final : public Component {
public:
    Ref<Toggle> autoShootToggle, manualShootToggle;
    Ref<TagStateOperation> autoShootTag, manualShootTag;
    Ref<Button> selectButton;

    FIELDS(ShootGuideView, autoShootToggle, manualShootToggle, autoShootTag, manualShootTag, selectButton)
};

/// The elements of the tutorial window.
class IngameGuideView final : public Component, public IUIView {
public:
    Ref<Transform> fullEffectRoot, DamageNumRoot, KillViewContentTf, TipsRoot;
    /// Two slots for the message with the name of a killed enemy.
    Ref<SceneObject> MyKillTips1, MyKillTips2;
    Ref<Animation> MykillTipsAnim1, MykillTipsAnim2;
    Ref<Label> MykillTipsText1, MykillTipsText2;
    Ref<Image> PlayerHpBarImage;
    Ref<Label> PlayerHpBarText;
    /// The low-health overlay.
    Ref<SceneObject> Blood;
    /// Layers of the low-health overlay. Only one is visible at a time: the lower the health, the higher the layer's
    /// number.
    Ref<Animation> Bloodlayer1, Bloodlayer2, Bloodlayer3;
    Ref<SceneObject> JumpBtn, FireBtn, ZoomBtn, SkillBtn, Skill_Fly_Cancel, Skill_Transfer;
    Ref<Button_CD> Skill_CD;
    Ref<Image> SkillBtnIcon, SkillBtnIcon2;
    Ref<SceneObject> SettingBtn, ReloadBtn, SkipBtn;
    /// Image that is shown in place of the joystick while the player isn't touching it.
    Ref<SceneObject> JoystickStatic;
    Ref<MyJoystick> RightJoystick;
    Ref<SceneObject> ContinuousKillTips;
    Ref<Label> ContinuousKillNum;
    Ref<Label> RemainCount, ReloadCDTime;
    Ref<Image> RemainCountMask, ReloadCDImage;
    Ref<Slider> SkillDurationSlider;
    /// The banner of the final countdown. Must have an `AnimationOperation`.
    Ref<SceneObject> WinWaitTimeFinishObj;
    Ref<AnimationOperation> ViewAnimation;
    Ref<ShootGuideView> shootGuideView;
    /// Seconds from showing the window until the HUD and the joystick are enabled.
    float CorssHairDelayTime = 4.5f;

    FIELDS(IngameGuideView, fullEffectRoot, DamageNumRoot, KillViewContentTf, TipsRoot, MyKillTips1, MyKillTips2,
           MykillTipsAnim1, MykillTipsAnim2, MykillTipsText1, MykillTipsText2, PlayerHpBarImage, PlayerHpBarText, Blood,
           Bloodlayer1, Bloodlayer2, Bloodlayer3, JumpBtn, FireBtn, ZoomBtn, SkillBtn, Skill_Fly_Cancel, Skill_Transfer,
           Skill_CD, SkillBtnIcon, SkillBtnIcon2, SettingBtn, ReloadBtn, SkipBtn, JoystickStatic, RightJoystick,
           ContinuousKillTips, ContinuousKillNum, RemainCount, ReloadCDTime, RemainCountMask, ReloadCDImage,
           SkillDurationSlider, WinWaitTimeFinishObj, ViewAnimation, shootGuideView, CorssHairDelayTime)

    Ref<FPS> FPSTool;

    void CreateView(SceneObject&) override { FPSTool = SceneObject::FindObjectOfType<FPS>(); }
    void DestroyView() override {}
};

}  // namespace Quillory
