#pragma once

#include "core/profiling/FloatRollingAverage.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Plots the traffic, for a developer who gives it a place among the systems.
class ClientNetworkStatisticsSystem final : public CommonSystem<GameEntity> {
public:
    ClientNetworkStatisticsSystem()
        : CommonSystem(Matcher().AnyOf<NetPlayerSnapshotsComponent, LocalPlayerSnapshotComponent>()) {}

    /// The seconds between two updates of the network's averages.
    FloatRollingAverage m_StatsDeltaTime{120};

    /// Plots packets and commands by the second; 0 as long as no time is known.
    void DrawCompactStats() const;
    void DrawCounters() const;
};

/// Gathers the remote players, for a developer's drawings.
class NetPlayerDebugRenderSystem final : public CommonSystem<GameEntity> {
public:
    NetPlayerDebugRenderSystem() : CommonSystem(Matcher::AllOf<NetPlayerSnapshotsComponent>()) {}
};

}  // namespace Quillory
