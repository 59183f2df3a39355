#pragma once

#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Sends the local player's moves to the server. Each request contains the moves of two steps. Only active in the new
/// sync mode (see docs/movement.md).
class ClientMoveCmdSendSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    ClientMoveCmdSendSystem();

    /// Whether two consecutive, identical moves are merged into one command.
    bool m_bEnableCmdMerge = false;

    void FixedExecute() override;

    /// Adds all unsent moves to the request, and marks them as sent.
    static void FillRequest(ClientMoveListComponent& moves, bool merge, PbProtocol::C2BattleMoveCmdReq& request);
    /// Copies a command and unpacks its skill state.
    static void CopyUserCmd(const PbProtocol::UserCmd& command, PbProtocol::UserCmdFull& full);

private:
    /// Minimum time between requests, in seconds, despite the name. As a result, one request is sent every two steps.
    static constexpr float STATS_UPDATE_TIME = 0.1f;
    float m_fElapsedTime = 0;
};

}  // namespace Quillory
