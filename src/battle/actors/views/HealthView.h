#pragma once

#include "battle/actors/boards/BillboardAtlas.h"
#include "battle/actors/views/EntityView.h"
#include "engine/tween/Tween.h"

namespace Quillory {

/// Base class of views with a health bar. An enemy's bar is hidden until the player aims at the enemy or hits it,
/// unless `isEnemyHideInfoPermanent` is true.
class HealthView : public EntityView {
public:
    /// `_hpInfo` is the parent of the two bars. The owner's camp decides which one is visible.
    Ref<Transform> _hpInfo, _hpBar, _enemyBar;
    Ref<BillboardAtlas> _bloodUpdate, _enemyBloodUpdate;
    /// Background of the bar. May have a `BillboardAtlas`.
    Ref<SceneObject> _background;
    bool isEnemyHideInfoPermanent = false;
    /// An enemy's bar fades out after `enemyHideInfoShowTime` seconds. The other two values are the durations of the
    /// fade-out and the fade-in.
    float enemyHideInfoShowTime = 2, hidInfoHideAnimTime = 0.5f, hidInfoShowAnimTime = 0.2f;

    FIELDS(HealthView, _hpInfo, _hpBar, _enemyBar, _bloodUpdate, _enemyBloodUpdate, _background,
           isEnemyHideInfoPermanent, enemyHideInfoShowTime, hidInfoHideAnimTime, hidInfoShowAnimTime)

    /// Shows or hides an enemy's bar. Showing it again restarts the time until it fades out.
    virtual void SetEnemyHideInfoShowStatus(bool isShow);
    /// Animates the height of a part of the bar, to make it appear or disappear. If `isShow` is false, deactivates the
    /// part at the end.
    static void PlayHideInfoDotweenScale(Transform& part, float endValue, float duration, bool isShow);

protected:
    BillboardAtlas* BackgroundBoard() const;
    /// Returns whichever of the two health bars is visible. This depends on the owner's camp.
    BillboardAtlas* CampBar() const { return _selfCamp ? _bloodUpdate.Get() : _enemyBloodUpdate.Get(); }
    void RefreshCamp();
    /// Called before a reaction to a hit is played. Returns false if the last one was less than 0.2 s ago.
    bool TryStartHurtCooldown();

    bool HidesInfo() const { return isEnemy && !isEnemyHideInfoPermanent; }
    void _initEnemyHideInfo();
    void CheckHpInfoShowStatus(float time);
    void EndEnemyHideInfo();
    /// Sets the opacity of an enemy's bar, and of everything that fades in and out with it.
    virtual void SetHideInfoAlpha(float alpha);

    bool _selfCamp = false;
    bool isEnemy = false;
    bool isEnemyHideInfoShow = false;

private:
    void SetEnemyHideInfoShow(bool isShow);

    float hideInfoShowElapsedTime = 0;
    /// Game time of the last reaction to a hit, in seconds.
    double damageDt = -1;
    Tween mFade;
};

}  // namespace Quillory
