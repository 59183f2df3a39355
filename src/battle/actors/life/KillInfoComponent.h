#pragma once

#include <map>

#include "ecs/world/GameEntity.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// The kills since the last fixed step; on the scene entity.
class KillInfoComponent final : public IComponent {
public:
    struct Kill {
        /// The indices of the two actors.
        int32_t killer = 0, killed = 0;
        int32_t killerWeaponSkinId = 0, killedWeaponSkinId = 0;
        int32_t continuousKillCount = 0;
        int32_t killScoreNum = 0;
        int32_t personalCardId = 0;
        int32_t weaponOrSkillId = 0;
        /// A `PbProtocol::EdeadType`, and the `EActorPartType` of the last hit.
        int32_t deadType = 0, part = 0;
        /// Whether nobody has told of the death: he was found dead, and may lie there already.
        bool isFound = false;
    };

    std::vector<Kill> kills;
    /// For each killer: who helped him with any of these kills.
    std::map<int32_t, std::vector<int32_t>> assist;

    void SetData(const PbProtocol::Battle2CKillInfoNotify& message);
    void AddFound(int32_t victim) { kills.push_back({.killed = victim, .isFound = true}); }
};

}  // namespace Quillory
