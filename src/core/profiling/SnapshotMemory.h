#pragma once

#include "engine/scene/Routine.h"

namespace Quillory {

/// Writes a report on memory usage: the number of components of each class, and the state of the heap.
class SnapshotMemory {
public:
    /// Waits for the end of the frame, then writes "TIME.snap" to the persistent data folder.
    static Routine TakeSnapshot();

private:
    static void SnapshotFinished(const std::string& path, bool result);
};

}  // namespace Quillory
