#pragma once

#include <vector>

#include "battle/events/WeaponEvents.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

/// Weapon changes and offers that the server has sent to the local player. The next fixed step passes them on to the
/// UI. Attached to the scene entity.
class WeaponUIChangeComponent final : public IComponent {
public:
    using Offers = std::vector<WeaponOffer>;

    void SetData(int32_t id) {
        weaponId = id;
        isNew = true;
    }
    void SetWeaponSelectData(Offers offers) {
        weaponInfos = std::move(offers);
        isWeaponSelectData = true;
    }
    void ClearWeaponSelectData() { weaponInfos.clear(); }

    int32_t GetWeaponId() const { return weaponId; }
    const Offers& GetWeaponList() const { return weaponInfos; }
    bool IsNew() const { return isNew; }
    void SetIsNew(bool value) { isNew = value; }
    bool IsWeaponSelectDataNew() const { return isWeaponSelectData; }
    void SetIsWeaponSelectDataNew(bool value) { isWeaponSelectData = value; }

private:
    bool isNew = false, isWeaponSelectData = false;
    int32_t weaponId = 0;
    Offers weaponInfos;
};

}  // namespace Quillory
