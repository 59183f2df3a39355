#pragma once

#include <cstdint>
#include <utility>

#include "core/profiling/FloatRollingAverage.h"
#include "net/sockets/NetDefines.h"

namespace Quillory {

/// The growth of a running counter, averaged over the last updates.
class Aggregator {
public:
    void Update(int64_t value) { graph.Update(static_cast<float>(value - std::exchange(previousValue, value))); }

    FloatRollingAverage graph{k_WindowSize};

private:
    static constexpr int k_WindowSize = 120;

    int64_t previousValue = 0;
};

/// The traffic of all sessions, for the developer display.
struct NetworkConnectionCounters {
    void CountIn(const MsgHead& head);
    void CountOut(const MsgHead& head);
    void UpdateAverages();

    int64_t bytesIn = 0, bytesOut = 0;
    int packagesIn = 0, packagesOut = 0;
    /// The part of `bytesOut` that moves actors. In the new movement sync that includes the command requests.
    int64_t moveCmdBytesOut = 0;
    bool isNewSyncMode = false;
    /// How many commands the requests had, and how many requests a physics state; the senders count them.
    int moveCmdOut = 0, drCmdOut = 0;
    /// Values that are shown, but counted by nobody.
    int headerBitsIn = 0, snapshotsIn = 0, commandsOut = 0, drCmdBytesOut = 0;

    Aggregator avgBytesIn, avgBytesOut, avgPackagesIn, avgPackagesOut, avgPackageSize;
    Aggregator avgMovCmdOut, avgMovCmdPacketSizeOut, avgdrCmdOut, avgdrCmdPacketSizeOut;
};

}  // namespace Quillory
