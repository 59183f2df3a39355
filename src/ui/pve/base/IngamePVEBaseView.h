#pragma once

#include "engine/text/Label.h"
#include "engine/tween/Tween.h"
#include "engine/ui/CanvasGroup.h"
#include "ui/hud/common/HudText.h"
#include "ui/hud/views/BloodView.h"

namespace Quillory {

/// The elements of the monster mode's main window. One that the template lacks is left out of the picture.
class IngamePVEBaseView final : public DamageNumView {
public:
    Ref<SceneObject> SettingBtn, ReloadBtn, JumpBtn;
    Ref<Image> RemainCountMask, ReloadCDImage;
    /// Where the stick rests.
    Ref<CanvasGroup> JoystickStatic;

    Ref<Label> LvText, ExpText;
    /// The bar of the experience, and what is as wide as a full one.
    Ref<RectTransform> ExpImage, ExpRoot;
    Ref<PlayableDirector> ExpAnim;
    /// Seconds in which the bar of the experience grows, and for which a combo of kills stays.
    float ExpGrowTime = 0, KillComboShowTime = 0;

    /// The colours and bars of the link, and the pictures of the battery, all from the worst level on.
    std::vector<Color> Colors;
    std::vector<Ref<Image>> Signals;
    std::vector<Ref<SceneObject>> Batteries;

    Ref<Label> TimeTxt, BossFightCountDownTimeTxt, BossFightCountDownLabelTxt, BossHpText;
    Ref<SceneObject> BossWarning, GroupWarning, Battling;
    int32_t BossWarningSound = 0;
    Ref<RectTransform> BossHpBar, BossHpBarParent, BossHpRoot;
    /// The effect of a boss fight's last seconds.
    std::string GameOverGfxPath;

    Ref<SceneObject> ComboRoot;
    Ref<Label> ComboTxt, KillBroadcastTitle, TotalKillCountTxt, Score, FPSText;
    /// The cross-hair, and the sign for a target that is out of range.
    Ref<SceneObject> CrossHair, BanShoot;
    /// Holds the screen's effects, and what actions load.
    Ref<Transform> UIFxRoot;

    FIELDS_AND_BASE(IngamePVEBaseView, DamageNumView, SettingBtn, ReloadBtn, JumpBtn, RemainCountMask, ReloadCDImage,
                    JoystickStatic, LvText, ExpText, ExpImage, ExpRoot, ExpAnim, ExpGrowTime, KillComboShowTime, Colors,
                    Signals, Batteries, TimeTxt, BossFightCountDownTimeTxt, BossFightCountDownLabelTxt, BossHpText,
                    BossWarning, GroupWarning, Battling, BossWarningSound, BossHpBar, BossHpBarParent, BossHpRoot,
                    GameOverGfxPath, ComboRoot, ComboTxt, KillBroadcastTitle, TotalKillCountTxt, Score, FPSText,
                    CrossHair, BanShoot, UIFxRoot)

    /// The texts that `CreateView` binds.
    HudText RemainCount, ReloadCDTime;

    void CreateView(SceneObject&) override;
    void DestroyView() override {}

    void RefreshLevel(int32_t level, int32_t curExp, int32_t upExp);
    void RefreshBossHp(int32_t current, int32_t maximum);
    void ShowCrossHair(float x, float y, bool outOfRange);
    void HideCrossHair();

private:
    float _expRootLen = 0, _bossHpRootLen = 0;
    Tween mExpGrowth;
};

}  // namespace Quillory
