#pragma once

#include <cstdint>
#include <utility>

#include "core/profiling/FloatRollingAverage.h"
#include "net/sockets/NetDefines.h"

namespace Quillory {

/// Average growth of a counter per update.
class Aggregator {
public:
    void Update(int64_t value) { graph.Update(static_cast<float>(value - std::exchange(previousValue, value))); }

    FloatRollingAverage graph{k_WindowSize};

private:
    static constexpr int k_WindowSize = 120;

    int64_t previousValue = 0;
};

/// Network traffic of all sessions, for the debug display.
struct NetworkConnectionCounters {
    void CountIn(const MsgHead& head);
    void CountOut(const MsgHead& head);
    void UpdateAverages();

    int64_t bytesIn = 0, bytesOut = 0;
    int packagesIn = 0, packagesOut = 0;
    /// Number of bytes sent in messages that move actors. `bytesOut` includes these bytes, too. Move commands are only
    /// counted in the new sync mode (see docs/movement.md).
    int64_t moveCmdBytesOut = 0;
    bool isNewSyncMode = false;
    /// Number of move commands (`moveCmdOut`) and physics states (`drCmdOut`) sent. Counted by the senders.
    int moveCmdOut = 0, drCmdOut = 0;
    /// These values are never counted, so they are always 0.
    int headerBitsIn = 0, snapshotsIn = 0, commandsOut = 0, drCmdBytesOut = 0;

    Aggregator avgBytesIn, avgBytesOut, avgPackagesIn, avgPackagesOut, avgPackageSize;
    Aggregator avgMovCmdOut, avgMovCmdPacketSizeOut, avgdrCmdOut, avgdrCmdPacketSizeOut;
};

}  // namespace Quillory
