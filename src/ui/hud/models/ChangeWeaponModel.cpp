#include "ui/hud/models/ChangeWeaponModel.h"

#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

ChangeWeaponModel::ChangeWeaponModel(int32_t weaponItemId, std::map<int32_t, std::vector<int32_t>> weaponslist,
                                     std::map<int32_t, ActorWeaponInfo> weaponInfo)
    : CurrentMainId(weaponItemId), WeaponsList(std::move(weaponslist)), WeaponLevel(std::move(weaponInfo)) {
    sortWeapon();
}

void ChangeWeaponModel::sortWeapon() {
    for (const auto& offered : WeaponsList) WeaponType.push_back(offered.first);
    std::ranges::stable_sort(WeaponType, {}, [](int32_t id) {
        const auto* row = Tables().GetWeaponInfosDataByID(id);
        return row ? std::tuple(false, row->rarity, row->order) : std::tuple(true, 0, 0);
    });
}

}  // namespace Quillory
