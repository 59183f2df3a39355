#pragma once

#include <map>
#include <utility>
#include <vector>

#include "battle/weapons/ActorWeaponInfo.h"

namespace Quillory {

/// The weapons that the player may change to.
class ChangeWeaponModel {
public:
    ChangeWeaponModel(int32_t weaponItemId, std::map<int32_t, std::vector<int32_t>> weaponslist,
                      std::map<int32_t, ActorWeaponInfo> weaponInfo);

    /// The skin of the player's main weapon.
    int32_t CurrentMainId;
    /// The skins of each weapon, and its levels.
    std::map<int32_t, std::vector<int32_t>> WeaponsList;
    std::map<int32_t, ActorWeaponInfo> WeaponLevel;
    /// The weapons by rising rarity, then by their order; those without a row come last.
    std::vector<int32_t> WeaponType;

    /// Changes the skin of the main weapon, and tells whether that is a new one.
    bool SetCurrentMainWeaponId(int32_t skinId) { return std::exchange(CurrentMainId, skinId) != skinId; }

private:
    void sortWeapon();
};

}  // namespace Quillory
