#pragma once

#include <deque>
#include <optional>

#include "ecs/world/GameComponents.h"
#include "protocol/messages/Common.h"

namespace Quillory {

/// Statistics received since the last fixed step, and the local player's latest statistics. Attached to the scene
/// entity.
class ActorBattleInfoComponent final : public IComponent {
public:
    std::deque<PbProtocol::ActorBattleInfo> actorBattleInfos;

    void SetData(const PbProtocol::ActorBattleInfo& entry) { actorBattleInfos.push_back(entry); }
    /// Replaces the local player's statistics. If `entry` has no `waveEnergy`, keeps the previous `waveEnergy`.
    void SetPlayerBattleInfo(const PbProtocol::ActorBattleInfo& entry);
    /// Returns the local player's latest statistics. Null if none have arrived yet.
    const PbProtocol::ActorBattleInfo* GetPlayerBattleInfo() const {
        return _playerBattleInfo ? &*_playerBattleInfo : nullptr;
    }

private:
    std::optional<PbProtocol::ActorBattleInfo> _playerBattleInfo;
};

}  // namespace Quillory
