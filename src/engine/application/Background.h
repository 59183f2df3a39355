#pragma once

namespace Quillory {

/// Marks background work that the game is waiting for, such as a download. Keep the instance until the work has
/// finished. Runs with `--fast` don't wait between frames, except for this work.
class BackgroundWork {
public:
    BackgroundWork();
    ~BackgroundWork();
    BackgroundWork(const BackgroundWork&) = delete;

    static bool Any();
};

}  // namespace Quillory
