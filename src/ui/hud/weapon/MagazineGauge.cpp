#include "ui/hud/weapon/MagazineGauge.h"

#include "battle/BattleWorld.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/WeaponReloadComponent.h"
#include "engine/time/Time.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

void MagazineGauge::DrawCurrent() const {
    const auto* rounds = GetPlayerComponent<WeaponReloadComponent>();
    const auto* weapon = GetPlayerComponent<WeaponComponent>();
    if (rounds && weapon) DrawRounds(rounds->remainCount(), weapon->magazine);
}

void MagazineGauge::DrawRounds(int32_t left, int32_t size) const {
    mCount.SetTextFormat("{0}/{1}", left, size);
    HudUtil::Fill(mSpent, size == 0 ? 0 : 1 - HudUtil::Ratio(left, size));
}

void MagazineGauge::Update() {
    if (!(leftReloadTime > 0)) return;
    const auto* rounds = GetPlayerComponent<WeaponReloadComponent>();
    leftReloadTime = rounds && rounds->IsReloading() ? leftReloadTime - Time::DeltaTime() : 0;
    const bool isReloading = leftReloadTime > 0;
    mSeconds.SetTextFormat(isReloading ? "{0:F1}S" : "", leftReloadTime);
    HudUtil::Fill(mProgress, isReloading ? 1 - leftReloadTime / totalReloadTime : 0);
}

}  // namespace Quillory
