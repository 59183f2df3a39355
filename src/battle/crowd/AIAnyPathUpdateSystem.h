#pragma once

#include <span>
#include <vector>

#include "battle/PauseFlag.h"
#include "battle/crowd/AIBoidsPath.h"
#include "battle/crowd/CrowdFacts.h"
#include "ecs/framework/CommonSystem.h"

namespace Quillory {

/// Leads the crowd to the local player. A pass starts in the fixed step, searches beside the frame and steers at the
/// frame's end, so that neither the frame rate nor the speed of threads changes a battle.
class AIAnyPathUpdateSystem final : public CommonSystem<GameEntity>,
                                    public ISetupSystem,
                                    public IFixedExecuteSystem,
                                    public ICleanupSystem,
                                    public ITearDownSystem {
public:
    /// Finds the ground below each valid position; a location without one stays.
    struct FindLocationJob {
        std::span<CrowdLocation> Locations;
        std::span<const Vector3> Positions;
        std::span<const bool> ValidFlags;
        CrowdGraph Graph;

        void operator()(size_t i) const;
    };

    AIAnyPathUpdateSystem();

    void SetUp() override { bGamePause.Listen(); }
    void FixedExecute() override;
    void Cleanup() override;
    void TearDown() override;

    /// These two search at once, to where the last pass found the player.
    bool SetDestination(AIBoidsPath& path, const CrowdLocation& start) const;
    void SetDestinationBatch(std::span<const CrowdLocation> starts, std::span<const Ref<AIBoidsPath>> paths) const;

private:
    void StartFindPathLoop(const Vector3& playerPos);
    /// The start of the monster's search; none when it needs no new path.
    CrowdLocation Prepare(const GameEntity& monster) const;
    bool FallsStraight(const GameEntity& monster) const;
    void SteerAll();

    PauseFlag bGamePause;
    /// Whether a search is under way.
    bool bFindPath = false;
    Vector3 mPlayerPos;
    CrowdLocation m_kPlayerLocation;
    // One slot a monster of the pass.
    std::vector<EntityRef> entities;
    std::vector<CrowdLocation> locations;
    std::vector<Ref<AIBoidsPath>> m_kAgentPathCache;
};

}  // namespace Quillory
