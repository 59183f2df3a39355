#pragma once

#include "engine/scene/Routine.h"

namespace Quillory {

/// Writes down what fills the memory: the objects of the scene by class, and the state of the heap.
class SnapshotMemory {
public:
    /// Waits for the end of the frame, then writes "TIME.snap" into the persistent data.
    static Routine TakeSnapshot();

private:
    static void SnapshotFinished(const std::string& path, bool result);
};

}  // namespace Quillory
