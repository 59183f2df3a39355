#pragma once

#include "battle/PauseFlag.h"
#include "battle/crowd/CrowdHelpers.h"
#include "ecs/framework/Systems.h"
#include "engine/navigation/NavPath.h"

namespace Quillory {

/// Guides the crowd to the player. Searches for each path on the main thread, within one fixed step. No battle uses
/// this system; to try it, call its `SetUp`, `FixedExecute` and `TearDown`.
class AINavPathSystem final : public ISystem, public ISetupSystem, public IFixedExecuteSystem, public ITearDownSystem {
public:
    void SetUp() override { bGamePause.ListenForPauses(); }
    void FixedExecute() override;
    void TearDown() override { bGamePause.Clear(); }

    /// Searches for a path to the destination, and replaces the old path with it. If there is none, keeps the old path
    /// and returns false.
    bool SetDestination(AIBoidsPath& path, const Vector3& agentPos, const Vector3& destination);

private:
    PauseFlag bGamePause;
    NavPath m_SharedNavmeshPath;
};

}  // namespace Quillory
