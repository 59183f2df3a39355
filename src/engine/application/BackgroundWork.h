#pragma once

namespace Quillory {

/// Marks background work that the game is waiting for, such as a download. Keep the instance until the work has
/// finished. With the option `--fast`, the game only waits between frames while such work is running.
class BackgroundWork {
public:
    BackgroundWork();
    ~BackgroundWork();
    BackgroundWork(const BackgroundWork&) = delete;

    static bool Any();
};

}  // namespace Quillory
