#pragma once

#include "ecs/world/BattleTurns.h"

namespace Quillory {

/// The moves of the local player that the server has not confirmed yet.
class ClientMoveListComponent final : public IComponent, public IBattleTurns {
public:
    /// Of the newest move, in seconds.
    float LastMoveTimeStamp() const { return m_fLastMoveTimestamp; }

    void OnReconnect(GameEntity&) override { m_fLastMoveTimestamp = 0; }

private:
    float m_fLastMoveTimestamp = 0;
};

}  // namespace Quillory
