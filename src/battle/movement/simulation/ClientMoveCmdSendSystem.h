#pragma once

#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// New sync mode: sends the moves of the local player, those of two steps at a time.
class ClientMoveCmdSendSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    ClientMoveCmdSendSystem();

    /// Whether two plain steps in a row that are alike go out as one command.
    bool m_bEnableCmdMerge = false;

    void FixedExecute() override;

    /// Adds the moves that are not sent yet to the request, and marks them.
    static void FillRequest(ClientMoveListComponent& moves, bool merge, PbProtocol::C2BattleMoveCmdReq& request);
    /// Copies a command, with its skill state unpacked.
    static void CopyUserCmd(const PbProtocol::UserCmd& command, PbProtocol::UserCmdFull& full);

private:
    /// Seconds between two updates of the statistics.
    static constexpr float STATS_UPDATE_TIME = 0.1f;
    float m_fElapsedTime = 0;
};

}  // namespace Quillory
