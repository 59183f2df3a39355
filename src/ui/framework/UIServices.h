#pragma once

#include <cstdint>

#include "engine/base/Delegate.h"
#include "engine/base/Runtime.h"
#include "engine/math/Vector.h"

namespace Quillory {

class Camera;
class SceneObject;

/// What the windows need of later layers, which put their own in at start-up: `Runtime::State<UIServices>()`.
struct UIServices {
    /// The server's time in milliseconds; 0 without the service.
    static int64_t ServerTime() { return Runtime::State<UIServices>().serverTime.Ask(0); }

    /// Gives the server's time in milliseconds.
    Delegate<int64_t()> serverTime;
    /// Runs the rules of the music controller on a window's root, if it has one.
    Delegate<void(SceneObject& root, bool shown)> windowMusic;
    /// Gives the UI camera the renderer of the scene, and makes it an overlay of the camera stack.
    Delegate<void(Camera&)> setUpCamera;
    /// The base camera of the camera stack that stays from scene to scene.
    Delegate<Camera*()> lastingBaseCamera;
    /// Plays a sound by its row in the music table, and stops one by the tag that a play gave.
    Delegate<void(int32_t clipId)> playSound;
    Delegate<void(uint32_t tag)> stopSound;
    /// Gives the size of the canvas that the windows are made for, widened or heightened to the screen's shape.
    Delegate<Vector2()> referenceSize;
};

}  // namespace Quillory
