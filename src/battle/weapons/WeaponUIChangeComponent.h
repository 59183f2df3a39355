#pragma once

#include <vector>

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// What the server has said about the local player's weapons, until the next fixed step tells the windows; on the scene
/// entity.
class WeaponUIChangeComponent final : public IComponent {
public:
    struct Offer {
        int32_t weaponId = 0;
        /// How many free picks are left.
        int32_t remainCnt = 0;
    };
    /// The event of a selection has a `const Offers*` as its `oParam`, which lasts for that call.
    using Offers = std::vector<Offer>;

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
