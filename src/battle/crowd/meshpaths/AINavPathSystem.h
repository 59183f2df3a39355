#pragma once

#include "battle/PauseFlag.h"
#include "battle/crowd/CrowdFacts.h"
#include "ecs/framework/Systems.h"
#include "engine/navigation/NavPath.h"

namespace Quillory {

/// Leads the crowd to the player by one search a monster, at once. No battle runs it: who wants it calls its phases.
class AINavPathSystem final : public ISystem, public ISetupSystem, public IFixedExecuteSystem, public ITearDownSystem {
public:
    void SetUp() override { bGamePause.Listen(); }
    void FixedExecute() override;
    void TearDown() override { bGamePause.Clear(); }

    /// Fills the path with a way to the destination. False, and the old path, when there is none.
    bool SetDestination(AIBoidsPath& path, const Vector3& agentPos, const Vector3& destination);

private:
    PauseFlag bGamePause;
    NavPath m_SharedNavmeshPath;
};

}  // namespace Quillory
