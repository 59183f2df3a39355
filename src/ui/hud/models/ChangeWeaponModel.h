#pragma once

#include <map>
#include <utility>
#include <vector>

#include "battle/weapons/ActorWeaponInfo.h"

namespace Quillory {

/// The weapons that the player can switch to.
class ChangeWeaponModel {
public:
    ChangeWeaponModel(int32_t weaponItemId, std::map<int32_t, std::vector<int32_t>> weaponslist,
                      std::map<int32_t, ActorWeaponInfo> weaponInfo);

    /// Skin ID of the player's main weapon.
    int32_t CurrentMainId;
    /// The skin IDs for each weapon, by weapon ID.
    std::map<int32_t, std::vector<int32_t>> WeaponsList;
    /// The player's level in each weapon, by weapon ID.
    std::map<int32_t, ActorWeaponInfo> WeaponLevel;
    /// IDs of the weapons, sorted by rarity, then by the column `order` of the weapon table. Weapons that aren't in the
    /// table come last.
    std::vector<int32_t> WeaponType;

    /// Changes the skin of the main weapon. Returns whether it has changed.
    bool SetCurrentMainWeaponId(int32_t skinId) { return std::exchange(CurrentMainId, skinId) != skinId; }

private:
    void sortWeapon();
};

}  // namespace Quillory
