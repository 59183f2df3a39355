#pragma once

#include <array>
#include <vector>

#include "ecs/world/GameEntity.h"

namespace Quillory {

/// The ammunition of one weapon.
struct WeaponFlagData {
    int32_t weaponSkinId = 0;
    /// Rounds left in the magazine. Can be negative.
    int32_t remainCount = 999;
    /// Rounds used per shot.
    int32_t costCount = 1;
};

/// Ammunition and reload state of an actor's weapons. There is one slot per `PbProtocol::EPlayerUseWeaponFlag`. The
/// reload action waits for the reload time, then fills the magazine.
class WeaponReloadComponent final : public IComponent {
public:
    /// Rounds used since the last report to the server.
    int32_t CostBulletCount = 0;

    void SetWeaponFlagDatas(int32_t flag, int32_t weaponSkinId, int32_t magazine, bool bResetMagazine,
                            float reloadTrigerInterval);
    int32_t GetSkinIdByFlag(int32_t flag) const { return weaponFlagDatas[SlotOf(flag)].weaponSkinId; }
    int32_t GetShootBulletCost(int32_t flag) const { return weaponFlagDatas[SlotOf(flag)].costCount; }

    /// Rounds left in the current weapon. The functions below change this number and update the local player's HUD.
    int32_t remainCount() const { return weaponFlagDatas[SlotInUse()].remainCount; }
    void ReduceRemainCount();
    void Reload();
    /// Sets the rounds left and the magazine's size to the server's values.
    void CorrectConsumeBullet(int32_t curBulletCount, int32_t clipCount);
    void TriggerRemainRefresh();

    static constexpr int32_t ReloadActionID() { return 88; }
    /// Duration of a reload in seconds.
    float ReloadTime() const { return reloadTime; }
    void SetReloadTime(float seconds) { reloadTime = seconds; }
    /// Game time at which the last reload started.
    double StartReloadTime() const { return startReloadTime; }
    void SetStartReloadTime(double time) { startReloadTime = time; }
    bool IsReloading() const { return isReloading; }
    void SetIsReloading(bool reloading) { isReloading = reloading; }
    /// Called when the reload action couldn't be started.
    void OnReloadNotStarted() { isReloading = false; }

    /// `IsTriggerReload`: a reload must start in the next fixed step. `IsNeedCancel`: the reload must be cancelled in
    /// the next fixed step. `IsReloading` is true as soon as a reload is requested.
    bool IsTriggerReload() const { return isTriggerReload; }
    void SetIsTriggerReload(bool trigger);
    bool IsNeedCancel() const { return isNeedCancel; }
    void SetIsNeedCancel(bool cancel) { isNeedCancel = cancel; }

    /// Adds a grenade that explodes on the next reload. Ignored if there already is one with this serial number.
    void AddReloadTriggerBullet(int32_t serialNum, GameEntity& bullet);
    void RemoveReloadTriggerBullet(int32_t serialNum);
    /// Queues the grenades added by `AddReloadTriggerBullet`. `ReleaseNextBullet` then makes them explode one after
    /// another, at a fixed interval.
    void TriggerReloadBullets();
    void ReleaseNextBullet();

private:
    /// Returns the slot for a weapon flag, or the main weapon's slot if the flag is invalid.
    static size_t SlotOf(int32_t flag) { return flag >= 0 && flag < 4 ? flag : 1; }
    size_t SlotInUse() const;
    void SetRemainCount(int32_t rounds);

    std::array<WeaponFlagData, 4> weaponFlagDatas;
    bool isReloading = false, isTriggerReload = false, isNeedCancel = false;
    float reloadTime = 0;
    double startReloadTime = 0;

    /// Grenades that explode on the next reload, by serial number, in the order in which they were thrown.
    std::vector<std::pair<int32_t, EntityRef>> reloadTriggerBulletDic;
    std::vector<EntityRef> waitTriggerBulletQueue;
    double nextTrigerTime = 0;
    float trigerInterval = 0;
};

}  // namespace Quillory
