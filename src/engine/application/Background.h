#pragma once

namespace Quillory {

/// Held by work that goes on beside the frames and that the game waits for: a download, an unpacking, a load. A run
/// that does not wait for real time lets each frame wait for it, so that every run gets equally far.
class BackgroundWork {
public:
    BackgroundWork();
    ~BackgroundWork();
    BackgroundWork(const BackgroundWork&) = delete;

    static bool Any();
};

}  // namespace Quillory
