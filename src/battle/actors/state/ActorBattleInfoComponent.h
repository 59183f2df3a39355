#pragma once

#include <deque>
#include <optional>

#include "ecs/world/GameComponents.h"
#include "protocol/messages/Common.h"

namespace Quillory {

/// The statistics that came since the last fixed step, and the local player's latest; on the scene entity.
class ActorBattleInfoComponent final : public IComponent {
public:
    std::deque<PbProtocol::ActorBattleInfo> actorBattleInfos;

    void SetData(const PbProtocol::ActorBattleInfo& entry) { actorBattleInfos.push_back(entry); }
    /// Takes an entry about the local player. One without wave energies leaves those that there are.
    void SetPlayerBattleInfo(const PbProtocol::ActorBattleInfo& entry);
    /// The local player's latest entry; none before the first.
    const PbProtocol::ActorBattleInfo* GetPlayerBattleInfo() const {
        return _playerBattleInfo ? &*_playerBattleInfo : nullptr;
    }

private:
    std::optional<PbProtocol::ActorBattleInfo> _playerBattleInfo;
};

}  // namespace Quillory
