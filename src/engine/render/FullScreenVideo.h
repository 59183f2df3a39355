#pragma once

#include "engine/scene/Routine.h"

namespace Quillory {

/// Plays a full-screen video through `player`. The video ends immediately if the file doesn't exist or `player` isn't
/// set. The game itself never sets `player`.
struct FullScreenVideo {
    Delegate<std::shared_ptr<RoutineStep>(const std::string& file)> player;

    /// Usage: `co_await UntilDone(FullScreenVideo::Play("CG.mp4"))`
    static std::shared_ptr<RoutineStep> Play(const std::string& file);
};

}  // namespace Quillory
