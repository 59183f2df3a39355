#pragma once

#include "core/profiling/FloatRollingAverage.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Plots network traffic for debugging. Not registered by default: a developer has to add it to the list of systems.
class ClientNetworkStatisticsSystem final : public CommonSystem<GameEntity> {
public:
    ClientNetworkStatisticsSystem()
        : CommonSystem(Matcher().AnyOf<NetPlayerSnapshotsComponent, LocalPlayerSnapshotComponent>()) {}

    /// Seconds between updates of the network averages.
    FloatRollingAverage m_StatsDeltaTime{120};

    /// Plots the numbers of packets and commands per second. Plots 0 until `m_StatsDeltaTime` has samples.
    void DrawCompactStats() const;
    void DrawCounters() const;
};

/// Collects the remote players for debug drawing.
class NetPlayerDebugRenderSystem final : public CommonSystem<GameEntity> {
public:
    NetPlayerDebugRenderSystem() : CommonSystem(Matcher::AllOf<NetPlayerSnapshotsComponent>()) {}
};

}  // namespace Quillory
