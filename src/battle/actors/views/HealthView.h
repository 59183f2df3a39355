#pragma once

#include "battle/actors/boards/BillboardAtlas.h"
#include "battle/actors/views/EntityView.h"
#include "engine/tween/Tween.h"

namespace Quillory {

/// Base of the views with a health bar. That of an enemy can stay unseen until he is aimed at or hit.
class HealthView : public EntityView {
public:
    /// The parent of the bars, and the two bars of which his camp shows one.
    Ref<Transform> _hpInfo, _hpBar, _enemyBar;
    Ref<BillboardAtlas> _bloodUpdate, _enemyBloodUpdate;
    /// What lies behind the bar; may carry a `BillboardAtlas`.
    Ref<SceneObject> _background;
    bool isEnemyHideInfoPermanent = false;
    /// Seconds for which an enemy's bar shows, fades out, and fades in.
    float enemyHideInfoShowTime = 2, hidInfoHideAnimTime = 0.5f, hidInfoShowAnimTime = 0.2f;

    FIELDS(HealthView, _hpInfo, _hpBar, _enemyBar, _bloodUpdate, _enemyBloodUpdate, _background,
           isEnemyHideInfoPermanent, enemyHideInfoShowTime, hidInfoHideAnimTime, hidInfoShowAnimTime)

    /// Shows or hides an enemy's bar. Each call that shows it starts its time anew.
    virtual void SetEnemyHideInfoShowStatus(bool isShow);
    /// Moves the height of a part to a scale; one that is hidden is switched off at the end.
    static void PlayHideInfoDotweenScale(Transform& part, float endValue, float duration, bool isShow);

protected:
    BillboardAtlas* BackgroundBoard() const;
    /// The fill that is seen, by the owner's camp.
    BillboardAtlas* CampBar() const { return _selfCamp ? _bloodUpdate.Get() : _enemyBloodUpdate.Get(); }
    void RefreshCamp();
    /// Whether a reaction to a hit may play: at most once in 0.2 seconds.
    bool TakeHurtReaction();

    bool HidesInfo() const { return isEnemy && !isEnemyHideInfoPermanent; }
    void _initEnemyHideInfo();
    void CheckHpInfoShowStatus(float time);
    void EndEnemyHideInfo();
    /// Sets the opacity of all that is hidden. The boards of one owner share it.
    virtual void SetHideInfoAlpha(float alpha);

    bool _selfCamp = false;
    bool isEnemy = false;
    bool isEnemyHideInfoShow = false;

private:
    void SetEnemyHideInfoShow(bool isShow);

    float hideInfoShowElapsedTime = 0;
    /// The game time of the last reaction to a hit, in seconds.
    double damageDt = -1;
    Tween mFade;
};

}  // namespace Quillory
