#pragma once

#include "battle/actors/boards/PlayerInfoRotation.h"
#include "battle/actors/views/HealthView.h"
#include "core/events/Subscriptions.h"

namespace Quillory {

/// Attached to the model of an object that can be shot. Controls its health bar and its reaction to the local player's
/// hits.
class ItemView final : public HealthView {
public:
    ItemView() { isEnemyHideInfoPermanent = true; }

    /// ID of the hit sound in the music table; -1 for none.
    int32_t hurtMusicID = -1;
    Ref<PlayerInfoRotation> _hpInfoRotation;
    bool isShowHp = false;

    FIELDS_AND_BASE(ItemView, HealthView, hurtMusicID, _hpInfoRotation, isShowHp)

    void Init(GameEntity* gameEntity);
    void Uinit() override;

    /// Sets the fill level of the bar, from 0 to 1.
    void SetHP(float val);
    void SetPlayerInfoVisible(bool visible) { ShowPart(_hpInfo, visible); }
    void SetEnemyHideInfoShowStatus(bool isShow) override;
    void TriggerHurtAnimation();

private:
    bool HasBloodBar() const { return _bloodUpdate && _enemyBloodUpdate && _hpInfoRotation; }
    void InitBloodBar();
    void UinitBloodBar();
    void SetHP(int32_t current, int32_t max);
    void OnEventHandler(const Event& event);
    void OnUpdate(float time) { CheckHpInfoShowStatus(time); }

    Subscriptions mEvents;
};

}  // namespace Quillory
