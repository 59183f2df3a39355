#pragma once

#include <cstdint>

namespace Quillory {

/// A weapon that the local player owns.
struct ActorWeaponInfo {
    int32_t weaponId = 0;
    int32_t weaponSkinId = 0;
    int32_t level = 0;
    int32_t starLv = 0;
};

}  // namespace Quillory
