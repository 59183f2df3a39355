#pragma once

#include <cstdint>

#include "engine/base/Delegate.h"
#include "engine/base/Runtime.h"
#include "engine/math/Vector.h"

namespace Quillory {

class Camera;
class SceneObject;

/// Functions that windows need from modules that they must not include. The callbacks are set at start-up. Access them
/// through `Runtime::State<UIServices>()`.
struct UIServices {
    /// Returns the server's time in milliseconds, or 0 if `serverTime` isn't set.
    static int64_t ServerTime() { return Runtime::State<UIServices>().serverTime.CallOr(0); }

    /// Returns the server's time in milliseconds.
    Delegate<int64_t()> serverTime;
    /// Called when a window is shown or hidden. If the window's root has a `MusicController`, changes the music
    /// accordingly.
    Delegate<void(SceneObject& root, bool visible)> windowMusic;
    /// Makes the UI camera use the renderer of the current scene, and adds the camera to the camera stack as an
    /// overlay.
    Delegate<void(Camera&)> setUpCamera;
    /// Returns the base camera of the camera stack, which persists across scenes.
    Delegate<Camera*()> persistentBaseCamera;
    /// Plays a sound by its ID in the music table.
    Delegate<void(int32_t clipId)> playSound;
    /// Stops a sound by the tag that `AudioManager` returned when playing it.
    Delegate<void(uint32_t tag)> stopSound;
    /// Returns the canvas size that the windows are designed for, adapted to the screen's aspect ratio.
    Delegate<Vector2()> referenceSize;
};

}  // namespace Quillory
