/*
 * Counts the rounds in each weapon slot and sets off grenades that wait for a reload. Changes to
 * the weapon in use go through `SetRemainCount`, which also refreshes the HUD, while
 * `SetWeaponFlagDatas` fills a slot without a refresh. Grenades move from `reloadTriggerBulletDic`
 * to a queue in `TriggerReloadBullets`, and `ReleaseNextBullet` then has to be called repeatedly
 * to empty it.
 */
#include "battle/weapons/WeaponReloadComponent.h"

#include "battle/GameValues.h"
#include "battle/events/WeaponEvents.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/grenades/GrenadeComponent.h"
#include "core/events/RaiseEvent.h"
#include "engine/math/Numbers.h"
#include "engine/time/Time.h"

namespace Quillory {

size_t WeaponReloadComponent::SlotInUse() const {
    const auto* loadout = GetEntity() ? GetEntity()->initialWeaponComponent() : nullptr;
    // Without a loadout, the invalid flag -1 makes `SlotOf` fall back to slot 1.
    return SlotOf(loadout ? loadout->GetFlag() : -1);
}

// Unless `bResetMagazine` is set, the slot keeps its rounds. `trigerInterval` is shared by all
// slots, so the last call determines it.
void WeaponReloadComponent::SetWeaponFlagDatas(int32_t flag, int32_t weaponSkinId, int32_t magazine,
                                               bool bResetMagazine, float reloadTrigerInterval) {
    WeaponFlagData& slot = weaponFlagDatas[SlotOf(flag)];
    slot.weaponSkinId = weaponSkinId;
    if (bResetMagazine) slot.remainCount = magazine;
    slot.costCount = BattleValues().shootCostBulletCnt;
    trigerInterval = reloadTrigerInterval;
}

void WeaponReloadComponent::SetRemainCount(int32_t rounds) {
    weaponFlagDatas[SlotInUse()].remainCount = rounds;
    TriggerRemainRefresh();
}

void WeaponReloadComponent::ReduceRemainCount() {
    const WeaponFlagData& slot = weaponFlagDatas[SlotInUse()];
    // Subtracting as `double` avoids integer overflow. The result isn't limited to 0: 2 rounds at
    // a cost of 3 leave -1.
    SetRemainCount(ToInt(static_cast<double>(slot.remainCount) - slot.costCount));
}

void WeaponReloadComponent::Reload() {
    CostBulletCount = 0;
    if (const auto* weapon = GetEntity()->weaponComponent()) SetRemainCount(weapon->magazine);
}

void WeaponReloadComponent::CorrectConsumeBullet(int32_t curBulletCount, int32_t clipCount) {
    // The magazine is set first because `SetRemainCount` raises an event that reports both
    // numbers.
    if (auto* weapon = GetEntity()->weaponComponent()) weapon->magazine = clipCount;
    SetRemainCount(curBulletCount);
}

void WeaponReloadComponent::TriggerRemainRefresh() {
    const auto* weapon = GetEntity()->weaponComponent();
    if (!weapon || !GetEntity()->isLocalPlayer()) return;
    RaiseEvent(WeaponRemainRefreshEvent{.rounds = remainCount(), .magazine = weapon->magazine});
}

void WeaponReloadComponent::SetIsTriggerReload(bool trigger) {
    isTriggerReload = trigger;
    // Clearing the trigger leaves `isReloading` alone, so a reload that has already started
    // continues.
    if (trigger) isReloading = true;
}

void WeaponReloadComponent::AddReloadTriggerBullet(int32_t serialNum, GameEntity& bullet) {
    const auto taken = [&](const auto& entry) { return entry.first == serialNum; };
    if (std::ranges::none_of(reloadTriggerBulletDic, taken)) reloadTriggerBulletDic.emplace_back(serialNum, &bullet);
}

void WeaponReloadComponent::RemoveReloadTriggerBullet(int32_t serialNum) {
    std::erase_if(reloadTriggerBulletDic, [&](const auto& entry) { return entry.first == serialNum; });
}

void WeaponReloadComponent::TriggerReloadBullets() {
    for (const auto& [serial, bullet] : reloadTriggerBulletDic) {
        if (auto* grenade = bullet ? bullet->grenade() : nullptr) grenade->isReloading = true;
        waitTriggerBulletQueue.push_back(bullet);
    }
    reloadTriggerBulletDic.clear();
    // The first grenade is due at once. Grenades still queued from an earlier reload follow this
    // new schedule, too.
    nextTrigerTime = Time::Now();
}

void WeaponReloadComponent::ReleaseNextBullet() {
    if (waitTriggerBulletQueue.empty() || Time::Now() < nextTrigerTime) return;
    const EntityRef bullet = waitTriggerBulletQueue.front();
    waitTriggerBulletQueue.erase(waitTriggerBulletQueue.begin());
    // Counting from the due time rather than from now keeps late calls from adding up. With a
    // start at 10.0 and an interval of 0.2, the third grenade is due at 10.4 even if the second
    // was released at 10.25.
    nextTrigerTime += trigerInterval;
    if (auto* grenade = bullet ? bullet->grenade() : nullptr) {
        grenade->bNeedTriger = true;
        grenade->isReloading = false;
    }
}

REGISTER_ENTITY_COMPONENT(WeaponReloadComponent)

}  // namespace Quillory
