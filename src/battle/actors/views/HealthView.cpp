/*
 * Chooses between two health bars by camp, and fades an enemy's bar in and out. _initEnemyHideInfo
 * sets the starting state, SetEnemyHideInfoShowStatus shows the bar and restarts its timer, and
 * CheckHpInfoShowStatus advances the timer and starts the fade-out. The owner must be set before
 * RefreshCamp and _initEnemyHideInfo, which read its data.
 */
#include "battle/actors/views/HealthView.h"

#include "battle/BattleHelpers.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "engine/time/Time.h"

namespace Quillory {

BillboardAtlas* HealthView::BackgroundBoard() const {
    return _background ? _background->GetComponent<BillboardAtlas>() : nullptr;
}

void HealthView::RefreshCamp() {
    const auto* actor = _owner->actorDataComponent();
    // Without actor data, the owner counts as another camp and gets the enemy bar.
    _selfCamp = actor && actor->Camp == GetPlayerCamp();
    ShowPart(_hpBar, _selfCamp);
    ShowPart(_enemyBar, !_selfCamp);
}

bool HealthView::TryStartHurtCooldown() {
    if (Time::Now() - damageDt < 0.2) return false;
    damageDt = Time::Now();
    return true;
}

void HealthView::_initEnemyHideInfo() {
    const auto* actor = _owner->actorDataComponent();
    isEnemy = actor && actor->IsEnemy;
    isEnemyHideInfoShow = !HidesInfo();
    hideInfoShowElapsedTime = 0;
    if (HidesInfo()) SetHideInfoAlpha(0);
}

void HealthView::EndEnemyHideInfo() {
    mFade.Kill();
    // Must come before isEnemy is cleared, because HidesInfo depends on it; otherwise the bar
    // would keep its faded opacity.
    if (HidesInfo()) SetHideInfoAlpha(1);
    isEnemy = isEnemyHideInfoShow = false;
    damageDt = -1;
}

void HealthView::SetHideInfoAlpha(float alpha) {
    for (BillboardAtlas* board : {_enemyBloodUpdate.Get(), BackgroundBoard()}) {
        if (board) board->BillboardSetAlpha(alpha);
    }
}

void HealthView::SetEnemyHideInfoShowStatus(bool isShow) {
    if (!HidesInfo()) return;
    // Repeated calls with true only restart the timer, not the fade-in.
    if (isShow != isEnemyHideInfoShow) SetEnemyHideInfoShow(isShow);
    if (isShow) hideInfoShowElapsedTime = 0;
}

void HealthView::SetEnemyHideInfoShow(bool isShow) {
    isEnemyHideInfoShow = isShow;
    // Stops the previous fade, so that two tweens don't set the opacity at once.
    mFade.Kill();
    const float startAlpha = isShow ? 0 : 1, endAlpha = isShow ? 1 : 0;
    const float duration = isShow ? hidInfoShowAnimTime : hidInfoHideAnimTime;
    mFade = Tween::Float(startAlpha, endAlpha, duration, Bind<&HealthView::SetHideInfoAlpha>(this));
    mFade.SetEase(Ease::InOutQuad);
}

void HealthView::CheckHpInfoShowStatus(float time) {
    if (!HidesInfo() || !isEnemyHideInfoShow) return;
    hideInfoShowElapsedTime += time;
    // With the defaults, the fade-out starts after 2 seconds and ends at about 2.5.
    if (hideInfoShowElapsedTime >= enemyHideInfoShowTime) SetEnemyHideInfoShow(false);
}

void HealthView::PlayHideInfoDotweenScale(Transform& part, float endValue, float duration, bool isShow) {
    if (isShow) part.Object().SetActive(true);
    // The callbacks belong to `part` (`{&part, …}`): they are no longer called once it is destroyed.
    const auto setHeight = [&part](float y) { part.SetLocalScale({part.LocalScale().x, y, part.LocalScale().z}); };
    const Tween tween = Tween::Float(part.LocalScale().y, endValue, duration, {&part, setHeight});
    tween.SetEase(Ease::InOutQuad).SetObject(part.Object());
    if (!isShow) tween.OnComplete({&part, [&part] { part.Object().SetActive(false); }});
}

}  // namespace Quillory
