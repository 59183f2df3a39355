#pragma once

#include "engine/scene/Routine.h"

namespace Quillory {

/// A video that covers the screen and ends by itself. The window puts in the real player; without one, and for a video
/// that is not there, it is over at once.
struct FullScreenVideo {
    Delegate<std::shared_ptr<RoutineStep>(const std::string& file)> player;

    /// `co_await UntilDone(FullScreenVideo::Play("CG.mp4"))`
    static std::shared_ptr<RoutineStep> Play(const std::string& file);
};

}  // namespace Quillory
