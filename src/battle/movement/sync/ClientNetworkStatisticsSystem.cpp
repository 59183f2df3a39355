/*
 * Plots the connection's traffic counters as debug graphs, either as rates per second or as a
 * plain count.
 */
#include "battle/movement/sync/ClientNetworkStatisticsSystem.h"

#include "engine/render/DebugDraw.h"
#include "net/NetManager.h"
#include "net/NetworkConnectionCounters.h"

namespace Quillory {

void ClientNetworkStatisticsSystem::DrawCompactStats() const {
    const auto plot = [seconds = m_StatsDeltaTime.average](const char* name, const Aggregator& counter) {
        // An average of 6 per update, with 0.5 seconds between updates, is plotted as 12.
        DebugGraph::Log(name, seconds == 0 ? 0 : counter.graph.average / seconds);
    };
    const NetworkConnectionCounters& counters = NetManager::Instance().counters();
    plot("packets/s (in)", counters.avgPackagesIn);
    plot("packets/s (Out)", counters.avgPackagesOut);
    plot("drcmd/s (Out)", counters.avgdrCmdOut);
}

void ClientNetworkStatisticsSystem::DrawCounters() const {
    // Unlike the rates, this value isn't divided by time.
    DebugGraph::Log("DR Command out", static_cast<float>(NetManager::Instance().counters().drCmdOut));
}

}  // namespace Quillory
