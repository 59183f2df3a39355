#pragma once

#include "engine/timeline/PlayableDirector.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/scroll/ScrollRect.h"
#include "engine/ui/widgets/Button.h"
#include "engine/ui/widgets/Slider.h"
#include "ui/framework/listeners/MyJoystick.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/framework/states/TagStateOperation.h"
#include "ui/hud/views/BloodView.h"
#include "ui/hud/views/BuffViews.h"
#include "ui/hud/views/SkillItemView.h"

namespace Quillory {

class FPS;

/// Buttons, sticks and weapon gauges of the main battle window.
class IngameControlsView : public BloodView {
public:
    Ref<SceneObject> JumpBtn, ZoomBtn, JetBtn, JetBtnCoverBG, SettingBtn, PauseBtn, ReloadBtn, FireButton, ThrowBtn,
        thumbBtn, btn_CancelFollow;
    std::vector<Ref<SkillItemView>> SkillItems;
    Ref<Button> CancelSkillButton;
    Ref<Image> JetBtnIcon, JetBtnCover, RemainCountMask, ReloadCDImage;
    Ref<Animation> JetBtnEndDoTween;
    Ref<Button_CD> Throw_CD;
    Ref<TagStateOperation> Tag_LeftFire, Tag_RightFire;
    /// Image that is shown in place of the joystick while the player isn't touching it.
    Ref<CanvasGroup> JoystickStatic;
    Ref<MyJoystick> RightJoystick;

    /// Scope images, starting with scope type 1.
    std::vector<Ref<AnimationOperation>> Scopes;
    Ref<SceneObject> MeleeChargeSlider, ChargeSliderNode, Gobj_Heat, Gobj_HeatDesc, buffTimeObj;
    Ref<Image> MeleeCharge, ChargeSlider, Slider_Heat, buffTimeSlider, buffTimeIcon;
    Ref<Slider> SkillDurationSlider;
    Ref<RectTransform> Rtf_HeatIcon;
    Ref<TagStateOperation> Tag_HeatSlider;

    FIELDS_AND_BASE(IngameControlsView, BloodView, JumpBtn, ZoomBtn, JetBtn, JetBtnCoverBG, SettingBtn, PauseBtn,
                    ReloadBtn, FireButton, ThrowBtn, thumbBtn, btn_CancelFollow, SkillItems, CancelSkillButton,
                    JetBtnIcon, JetBtnCover, RemainCountMask, ReloadCDImage, JetBtnEndDoTween, Throw_CD, Tag_LeftFire,
                    Tag_RightFire, JoystickStatic, RightJoystick, Scopes, MeleeChargeSlider, ChargeSliderNode,
                    Gobj_Heat, Gobj_HeatDesc, buffTimeObj, MeleeCharge, ChargeSlider, Slider_Heat, buffTimeSlider,
                    buffTimeIcon, SkillDurationSlider, Rtf_HeatIcon, Tag_HeatSlider)
};

/// The elements of the main battle window. All of them are optional.
class IngameBaseView final : public IngameControlsView {
public:
    Ref<Transform> root, skillRoot, emojiRoot;
    /// Parent of UI objects that skills and other actions load into the HUD, such as effects that fill the screen.
    Ref<RectTransform> fullEffectRoot;
    Ref<AnimationOperation> windowAnimation;
    Ref<PlayableDirector> anim_TimeLineMaskClose, anim_TimeLineMaskOpen;

    Ref<Image> Image_HeadTopIcon;
    AssetRef<Sprite> blueHpBarSprite, yellowHpBarSprite, redHpBarSprite;
    Ref<SceneObject> Gobj_ShieldIcon;

    /// Shows the remaining time and the health of the drone or vehicle that the player controls.
    Ref<SceneObject> Gobj_SubController;
    Ref<Image> Slider_SubController;
    Ref<Label> Text_SubControllerHp;

    Ref<SceneObject> PhraseBtn, PhraseMenu, PhraseClosePanel, Btn_EmojiBtn, Gobj_EmojiMenu, Btn_EmojiClosePanel;
    Ref<Transform> PhraseParent, PhraseMarkPointTips, Trans_EmojiItemRoot;
    Ref<Image> PhraseOpenImage, PhraseBtnMask, Img_EmojiOpenImage, Img_EmojiBtnMask;
    /// Positions on the screen at which phrases appear. The last one is only used if there are no others.
    std::vector<Ref<Transform>> StartPositions;
    Ref<ScrollRect> phraseScrollRect;

    Ref<SceneObject> Panel_Voice, VoiceBtnList, Panel_Mic;
    Ref<Button> Btn_VoiceSpeaker, Btn_VoiceMic, Btn_SoundOpen, Btn_SoundClose, Btn_MicOpen, Btn_MicClose;
    Ref<Transform> Grid_VoiceItem;

    /// Parent of the arrow that points to the mode's objective.
    Ref<Transform> TimerRoot;
    /// The first animation is for a single kill, the second for a streak.
    std::vector<Ref<PlayableDirector>> AnimKillTips;
    Ref<SceneObject> ObjFirstKillTip, ObjKillTip;
    Ref<TagStateOperation> tsKillTip;
    std::vector<Ref<Image>> KillNumIcons;

    /// Seconds between buff banners.
    float buffTipsDeltaTime = 0.5f;
    Ref<BuffEntryView> buffEntryView;
    Ref<Image> passiveSkillIcon;
    Ref<Transform> passiveSkillBuffTips, m_kBuffGroupTf;

    /// Markers over the actors that a skill has locked on to.
    std::vector<Ref<Transform>> Trans_LockTargetTips;
    /// Height of the markers over locked-on actors; see `HudUtil::MarkerHeight`.
    float baseHeight = 1, rate = 0.03f, friendTipsMinHeight = 1.3f, friendTipsMaxHeight = 5;

    Ref<SceneObject> Wifi_Button;
    Ref<Label> m_kFPSText, m_kPingText;
    /// Bars that show the quality of the connection. The first bar is lit even if the connection is bad.
    std::vector<Ref<Image>> m_kPingIconList;
    /// Colours of the bars for each quality of the connection, starting with the worst.
    std::vector<Color> m_kPingColorList;

    FIELDS_AND_BASE(IngameBaseView, IngameControlsView, root, skillRoot, emojiRoot, fullEffectRoot, windowAnimation,
                    anim_TimeLineMaskClose, anim_TimeLineMaskOpen, Image_HeadTopIcon, blueHpBarSprite,
                    yellowHpBarSprite, redHpBarSprite, Gobj_ShieldIcon, Gobj_SubController, Slider_SubController,
                    Text_SubControllerHp, PhraseBtn, PhraseMenu, PhraseClosePanel, Btn_EmojiBtn, Gobj_EmojiMenu,
                    Btn_EmojiClosePanel, PhraseParent, PhraseMarkPointTips, Trans_EmojiItemRoot, PhraseOpenImage,
                    PhraseBtnMask, Img_EmojiOpenImage, Img_EmojiBtnMask, StartPositions, phraseScrollRect, Panel_Voice,
                    VoiceBtnList, Panel_Mic, Btn_VoiceSpeaker, Btn_VoiceMic, Btn_SoundOpen, Btn_SoundClose, Btn_MicOpen,
                    Btn_MicClose, Grid_VoiceItem, TimerRoot, AnimKillTips, ObjFirstKillTip, ObjKillTip, tsKillTip,
                    KillNumIcons, buffTipsDeltaTime, buffEntryView, passiveSkillIcon, passiveSkillBuffTips,
                    m_kBuffGroupTf, Trans_LockTargetTips, baseHeight, rate, friendTipsMinHeight, friendTipsMaxHeight,
                    Wifi_Button, m_kFPSText, m_kPingText, m_kPingIconList, m_kPingColorList)

    // The elements below aren't set in the window's object template. `CreateView` finds them.
    HudText PlayerHpBarText, RemainCount, ReloadCDTime, passiveSkillTipsText;
    Ref<SkillItemView> WeaponSkillItem, ExpendableSkill;
    Ref<Button> Btn_AutoBattle;
    Ref<FPS> FPSTool;
    std::vector<Ref<BuffItemView>> m_kBuffItemList;

    void CreateView(SceneObject& window) override;
    void DestroyView() override;
};

}  // namespace Quillory
