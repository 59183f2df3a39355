/*
 * Draws what the monster mode's controllers pass in: level and experience, the boss's health, and
 * the crosshair. `CreateView` measures the full widths of both bars once, and the refresh methods
 * multiply these by a ratio clamped to 0 to 1, so it has to run first.
 */
#include "ui/pve/base/IngamePVEBaseView.h"

#include "engine/scene/ComponentClass.h"
#include "ui/framework/helpers/TweenHelpers.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"
#include "ui/pve/PVEUtil.h"

namespace Quillory {

void IngamePVEBaseView::CreateView(SceneObject&) {
    RemainCount = HudText::Find(ReloadBtn.Get(), "Remain");
    ReloadCDTime = HudText::Find(ReloadBtn.Get(), "ReloadCDTime");
    _expRootLen = ExpRoot ? ExpRoot->Size().x : 0;
    _bossHpRootLen = BossHpBarParent ? BossHpBarParent->Size().x : 0;
    HideCrossHair();
}

void IngamePVEBaseView::RefreshLevel(int32_t level, int32_t curExp, int32_t upExp) {
    // One missing element skips the whole update, including the texts.
    if (!LvText || !ExpText || !ExpImage || !ExpAnim) return;
    LvText->SetTextFormat("{0}", level);
    ExpText->SetTextFormat("{0}/{1}", curExp, upExp);

    // With 30 of 120 experience and a root 400 wide, the bar grows to 100. The previous tween is
    // stopped first so that two animations never set the width together.
    const float width = Clamp01(HudUtil::Ratio(curExp, upExp)) * _expRootLen;
    mExpGrowth.Kill();
    mExpGrowth = PlayProgressWidthTween(*ExpImage, width, /*delay=*/0, ExpGrowTime, /*func=*/{});
    ExpAnim->Play();
}

void IngamePVEBaseView::RefreshBossHp(int32_t current, int32_t maximum) {
    HudUtil::WriteFormat(BossHpText, "{0}/{1}", current, maximum);
    if (BossHpBar) BossHpBar->SetSize(Axis::Horizontal, Clamp01(HudUtil::Ratio(current, maximum)) * _bossHpRootLen);
}

void IngamePVEBaseView::ShowCrossHair(float x, float y, bool outOfRange) {
    HudUtil::Show(BanShoot, outOfRange);
    HudUtil::Show(CrossHair, true);
    if (auto* rect = CrossHair ? CrossHair->GetComponent<RectTransform>() : nullptr) rect->SetAnchoredPosition({x, y});
}

void IngamePVEBaseView::HideCrossHair() {
    HudUtil::Show(CrossHair, false);
}

REGISTER_COMPONENT(IngamePVEBaseView)

}  // namespace Quillory
