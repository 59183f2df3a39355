#pragma once

#include "engine/text/Label.h"
#include "engine/tween/Tween.h"
#include "engine/ui/CanvasGroup.h"
#include "ui/hud/common/HudText.h"
#include "ui/hud/views/BloodView.h"

namespace Quillory {

/// The elements of the monster mode's main window. Object templates may omit any of them.
class IngamePVEBaseView final : public DamageNumView {
public:
    Ref<SceneObject> SettingBtn, ReloadBtn, JumpBtn;
    Ref<Image> RemainCountMask, ReloadCDImage;
    /// The image of the idle joystick.
    Ref<CanvasGroup> JoystickStatic;

    Ref<Label> LvText, ExpText;
    /// `ExpImage` is the experience bar. `ExpRoot` must be as wide as a full bar.
    Ref<RectTransform> ExpImage, ExpRoot;
    Ref<PlayableDirector> ExpAnim;
    /// Both in seconds: `ExpGrowTime` is how long the experience bar takes to grow, `KillComboShowTime` how long a kill
    /// combo is visible.
    float ExpGrowTime = 0, KillComboShowTime = 0;

    /// The colour of the ping signal at each level, starting with the worst.
    std::vector<Color> Colors;
    /// The bars of the ping signal.
    std::vector<Ref<Image>> Signals;
    /// Battery images, starting with the lowest level.
    std::vector<Ref<SceneObject>> Batteries;

    Ref<Label> TimeTxt, BossFightCountDownTimeTxt, BossFightCountDownLabelTxt, BossHpText;
    Ref<SceneObject> BossWarning, GroupWarning, Battling;
    int32_t BossWarningSound = 0;
    Ref<RectTransform> BossHpBar, BossHpBarParent, BossHpRoot;
    /// Path of the effect for the last seconds of a boss fight.
    std::string GameOverGfxPath;

    Ref<SceneObject> ComboRoot;
    Ref<Label> ComboTxt, KillBroadcastTitle, TotalKillCountTxt, Score, FPSText;
    /// `BanShoot` is shown while the target is out of range.
    Ref<SceneObject> CrossHair, BanShoot;
    /// Parent of screen effects, and of objects loaded by actions.
    Ref<Transform> UIFxRoot;

    FIELDS_AND_BASE(IngamePVEBaseView, DamageNumView, SettingBtn, ReloadBtn, JumpBtn, RemainCountMask, ReloadCDImage,
                    JoystickStatic, LvText, ExpText, ExpImage, ExpRoot, ExpAnim, ExpGrowTime, KillComboShowTime, Colors,
                    Signals, Batteries, TimeTxt, BossFightCountDownTimeTxt, BossFightCountDownLabelTxt, BossHpText,
                    BossWarning, GroupWarning, Battling, BossWarningSound, BossHpBar, BossHpBarParent, BossHpRoot,
                    GameOverGfxPath, ComboRoot, ComboTxt, KillBroadcastTitle, TotalKillCountTxt, Score, FPSText,
                    CrossHair, BanShoot, UIFxRoot)

    /// Assigned by `CreateView`, not by the template.
    HudText RemainCount, ReloadCDTime;

    void CreateView(SceneObject&) override;
    void DestroyView() override {}

    /// Shows the player's level and experience. `upExp` is the experience needed to reach the next level.
    void RefreshLevel(int32_t level, int32_t curExp, int32_t upExp);
    void RefreshBossHp(int32_t current, int32_t maximum);
    void ShowCrossHair(float x, float y, bool outOfRange);
    void HideCrossHair();

private:
    float _expRootLen = 0, _bossHpRootLen = 0;
    Tween mExpGrowth;
};

}  // namespace Quillory
