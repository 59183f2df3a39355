#pragma once

namespace Quillory {

/// Marks background work that the game is waiting for, such as a download. Keep the instance until the work has
/// finished. In fast runs (`--fast`), frames follow each other without delay, so each frame first waits for all
/// background work.
class BackgroundWork {
public:
    BackgroundWork();
    ~BackgroundWork();
    BackgroundWork(const BackgroundWork&) = delete;

    static bool Any();
};

}  // namespace Quillory
