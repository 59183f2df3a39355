#pragma once

#include "engine/scene/Routine.h"

namespace Quillory {

/// Plays full-screen videos. The engine has no video player, so a program that has one must set the callback `player`.
/// Without it, every video ends immediately.
struct FullScreenVideo {
    Delegate<std::shared_ptr<AsyncOperation>(const std::string& file)> player;

    /// Usage: `co_await UntilDone(FullScreenVideo::Play("CG.mp4"))`
    static std::shared_ptr<AsyncOperation> Play(const std::string& file);
};

}  // namespace Quillory
