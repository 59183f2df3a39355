#pragma once

#include <array>
#include <vector>

#include "ecs/world/GameEntity.h"

namespace Quillory {

/// The ammunition of one weapon.
struct WeaponFlagData {
    int32_t weaponSkinId = 0;
    /// The rounds that are left, which may fall below 0.
    int32_t remainCount = 999;
    /// The rounds that one shot takes.
    int32_t costCount = 1;
};

/// The rounds of an actor's weapons, a slot for each `PbProtocol::EPlayerUseWeaponFlag`. The reload action times a
/// reload and refills.
class WeaponReloadComponent final : public IComponent {
public:
    /// The rounds spent since the last report to the server.
    int32_t CostBulletCount = 0;

    void SetWeaponFlagDatas(int32_t flag, int32_t weaponSkinId, int32_t magazine, bool bResetMagazine,
                            float reloadTrigerInterval);
    int32_t GetSkinIdByFlag(int32_t flag) const { return weaponFlagDatas[SlotOf(flag)].weaponSkinId; }
    int32_t GetShootBulletCost(int32_t flag) const { return weaponFlagDatas[SlotOf(flag)].costCount; }

    /// The rounds left in the weapon in use. Each change is told to the local player's HUD.
    int32_t remainCount() const { return weaponFlagDatas[SlotInUse()].remainCount; }
    void ReduceRemainCount();
    void Reload();
    /// Takes the server's word on the rounds and on the size of the magazine.
    void CorrectConsumeBullet(int32_t curBulletCount, int32_t clipCount);
    void TriggerRemainRefresh();

    static constexpr int32_t ReloadActionID() { return 88; }
    /// The seconds of a reload, and the game time at which the running one was asked for.
    float ReloadTime() const { return reloadTime; }
    void SetReloadTime(float seconds) { reloadTime = seconds; }
    double StartReloadTime() const { return startReloadTime; }
    void SetStartReloadTime(double time) { startReloadTime = time; }
    bool IsReloading() const { return isReloading; }
    void SetIsReloading(bool reloading) { isReloading = reloading; }
    /// Forgets a reload whose action did not start.
    void ForgetReload() { isReloading = false; }

    /// Whether a reload or a cancel waits for the next fixed step. A reload counts as running from its trigger on.
    bool IsTriggerReload() const { return isTriggerReload; }
    void SetIsTriggerReload(bool trigger);
    bool IsNeedCancel() const { return isNeedCancel; }
    void SetIsNeedCancel(bool cancel) { isNeedCancel = cancel; }

    /// Adds a grenade that the next reload sets off. The first of a serial number stays.
    void AddReloadTriggerBullet(int32_t serialNum, GameEntity& bullet);
    void RemoveReloadTriggerBullet(int32_t serialNum);
    /// Holds all these grenades; `ReleaseNextBullet` lets them go one by one, each when its time has come.
    void TriggerReloadBullets();
    void ReleaseNextBullet();

private:
    /// The slot of a flag; the main weapon's for what is none.
    static size_t SlotOf(int32_t flag) { return flag >= 0 && flag < 4 ? flag : 1; }
    size_t SlotInUse() const;
    void SetRemainCount(int32_t rounds);

    std::array<WeaponFlagData, 4> weaponFlagDatas;
    bool isReloading = false, isTriggerReload = false, isNeedCancel = false;
    float reloadTime = 0;
    double startReloadTime = 0;

    /// The grenades by serial number, in the order of their throws.
    std::vector<std::pair<int32_t, EntityRef>> reloadTriggerBulletDic;
    std::vector<EntityRef> waitTriggerBulletQueue;
    double nextTrigerTime = 0;
    float trigerInterval = 0;
};

}  // namespace Quillory
