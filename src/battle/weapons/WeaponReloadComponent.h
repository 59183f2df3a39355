#pragma once

#include <array>
#include <vector>

#include "ecs/world/GameEntity.h"

namespace Quillory {

/// The ammunition of one weapon.
struct WeaponFlagData {
    int32_t weaponSkinId = 0;
    /// May fall below 0.
    int32_t remainCount = 999;
    /// Of one shot.
    int32_t costCount = 1;
};

/// The rounds of an actor's weapons, a slot for each `PbProtocol::EPlayerUseWeaponFlag`. The reload action times a
/// reload and refills.
class WeaponReloadComponent final : public IComponent {
public:
    /// Spent since the last report to the server.
    int32_t CostBulletCount = 0;

    void SetWeaponFlagDatas(int32_t flag, int32_t weaponSkinId, int32_t magazine, bool bResetMagazine,
                            float reloadTrigerInterval);
    int32_t GetSkinIdByFlag(int32_t flag) const { return weaponFlagDatas[SlotOf(flag)].weaponSkinId; }
    int32_t GetShootBulletCost(int32_t flag) const { return weaponFlagDatas[SlotOf(flag)].costCount; }

    /// Of the weapon in use. Each change is told to the local player's HUD.
    int32_t remainCount() const { return weaponFlagDatas[SlotInUse()].remainCount; }
    void ReduceRemainCount();
    void Reload();
    /// The server's word on the rounds and on the size of the magazine.
    void CorrectConsumeBullet(int32_t curBulletCount, int32_t clipCount);
    void TriggerRemainRefresh();

    static constexpr int32_t ReloadActionID() { return 88; }
    /// Seconds, and the game time at which the running reload was asked for.
    float ReloadTime() const { return reloadTime; }
    void SetReloadTime(float seconds) { reloadTime = seconds; }
    double StartReloadTime() const { return startReloadTime; }
    void SetStartReloadTime(double time) { startReloadTime = time; }
    bool IsReloading() const { return isReloading; }
    void SetIsReloading(bool reloading) { isReloading = reloading; }
    /// The start of its action came to nothing.
    void ForgetReload() { isReloading = false; }

    /// What the next fixed step does. A reload counts as running from its trigger on.
    bool IsTriggerReload() const { return isTriggerReload; }
    void SetIsTriggerReload(bool trigger);
    bool IsNeedCancel() const { return isNeedCancel; }
    void SetIsNeedCancel(bool cancel) { isNeedCancel = cancel; }

    /// Grenades that the next reload sets off. The first of a serial number stays.
    void AddReloadTriggerBullet(int32_t serialNum, GameEntity& bullet);
    void RemoveReloadTriggerBullet(int32_t serialNum);
    /// Holds them all; `ReleaseNextBullet` lets them go one by one, each when its time has come.
    void TriggerReloadBullets();
    void ReleaseNextBullet();

private:
    /// The main weapon's for what is no flag.
    static size_t SlotOf(int32_t flag) { return flag >= 0 && flag < 4 ? flag : 1; }
    size_t SlotInUse() const;
    void SetRemainCount(int32_t rounds);

    std::array<WeaponFlagData, 4> weaponFlagDatas;
    bool isReloading = false, isTriggerReload = false, isNeedCancel = false;
    float reloadTime = 0;
    double startReloadTime = 0;

    /// In the order of their throws.
    std::vector<std::pair<int32_t, EntityRef>> reloadTriggerBulletDic;
    std::vector<EntityRef> waitTriggerBulletQueue;
    double nextTrigerTime = 0;
    float trigerInterval = 0;
};

}  // namespace Quillory
