#pragma once

namespace Quillory {

/// Create one for as long as the game waits for work in the background, such as a download. With `--fast`, no time
/// passes between frames, so each frame waits until all background work has finished.
class BackgroundWork {
public:
    BackgroundWork();
    ~BackgroundWork();
    BackgroundWork(const BackgroundWork&) = delete;

    static bool Any();
};

}  // namespace Quillory
