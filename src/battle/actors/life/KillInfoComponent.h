#pragma once

#include <map>

#include "ecs/world/GameEntity.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Kills reported since the last fixed step. Attached to the scene entity.
class KillInfoComponent final : public IComponent {
public:
    struct Kill {
        /// Entity indices of the killer and the victim.
        int32_t killer = 0, killed = 0;
        int32_t killerWeaponSkinId = 0, killedWeaponSkinId = 0;
        int32_t continuousKillCount = 0;
        int32_t killScoreNum = 0;
        int32_t personalCardId = 0;
        int32_t weaponOrSkillId = 0;
        /// Cause of death (`PbProtocol::EdeadType`), and the body part that was hit last (`EActorPartType`).
        int32_t deadType = 0, part = 0;
        /// Whether the actor was already dead when this client joined or reconnected. In this case, the server hasn't
        /// reported the kill to this client, and the death action may already be running.
        bool wasAlreadyDead = false;
    };

    std::vector<Kill> kills;
    /// Indices of the actors that assisted in a kill. The key is the killer's index. There is an entry for each killer
    /// in `kills`, except for actors that were already dead. If a killer has several kills in a step, the list contains
    /// the helpers of all of them.
    std::map<int32_t, std::vector<int32_t>> assist;

    /// Adds a kill that the server has reported, and the actors that assisted in it.
    void SetData(const PbProtocol::Battle2CKillInfoNotify& message);
    void AddAlreadyDead(int32_t victim) { kills.push_back({.killed = victim, .wasAlreadyDead = true}); }
};

}  // namespace Quillory
