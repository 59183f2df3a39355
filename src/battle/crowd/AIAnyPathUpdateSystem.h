#pragma once

#include <span>
#include <vector>

#include "battle/PauseFlag.h"
#include "battle/crowd/AIBoidsPath.h"
#include "battle/crowd/CrowdHelpers.h"
#include "ecs/framework/CommonSystem.h"

namespace Quillory {

/// Guides the crowd to the local player. The path search starts in a fixed step and runs in parallel with the rest of
/// the frame. The results are always applied at the end of the frame, so that the course of the battle doesn't depend
/// on the speed of the device.
class AIAnyPathUpdateSystem final : public CommonSystem<GameEntity>,
                                    public ISetupSystem,
                                    public IFixedExecuteSystem,
                                    public ICleanupSystem,
                                    public ITearDownSystem {
public:
    /// Finds the ground below each position whose flag in `ValidFlags` is set. If there is no ground, the corresponding
    /// element of `Locations` doesn't change.
    struct FindLocationJob {
        std::span<CrowdLocation> Locations;
        std::span<const Vector3> Positions;
        std::span<const bool> ValidFlags;
        CrowdGraph Graph;

        void operator()(size_t i) const;
    };

    AIAnyPathUpdateSystem();

    void SetUp() override { bGamePause.ListenForPauses(); }
    void FixedExecute() override;
    void Cleanup() override;
    void TearDown() override;

    /// Immediately finds a path from `start` to the player's last known location. Returns false if there is none.
    bool SetDestination(AIBoidsPath& path, const CrowdLocation& start) const;
    /// Immediately finds paths for several monsters to the player's last known location. `starts` and `paths` have one
    /// element for each monster.
    void SetDestinationBatch(std::span<const CrowdLocation> starts, std::span<const Ref<AIBoidsPath>> paths) const;

private:
    /// Starts searching for paths to the player, for all monsters that need a new one.
    void StartFindPathLoop(const Vector3& playerPos);
    /// Lists all monsters, and where their searches start. Returns whether any monster needs a new path.
    bool ListMonsters();
    /// Returns the location at which the monster's path search starts. If the monster doesn't need a new path, the
    /// result is invalid.
    CrowdLocation PrepareSearch(const GameEntity& monster) const;
    /// Returns whether the monster stands at an edge far above the player. It then ignores its path, walks straight
    /// towards the player, and falls down.
    bool WalksOverEdge(const GameEntity& monster) const;
    /// Sends each monster to the next corner of its path.
    void SteerAll();

    PauseFlag bGamePause;
    /// Whether a search is in progress.
    bool bFindPath = false;
    Vector3 mPlayerPos;
    CrowdLocation m_kPlayerLocation;
    // These lists contain one element for each monster in the current search.
    std::vector<EntityRef> entities;
    std::vector<CrowdLocation> locations;
    std::vector<Ref<AIBoidsPath>> m_kAgentPathCache;
};

}  // namespace Quillory
