#pragma once

#include "engine/base/Delegate.h"
#include "engine/math/Rect.h"

namespace Quillory {

enum class ScreenOrientation { Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight };

struct Resolution {
    int width = 0;
    int height = 0;

    bool operator==(const Resolution&) const = default;
};

/// The area that the game draws to, in pixels. The window sets its size; in headless runs, tests may set it.
class Screen {
public:
    static int Width();
    static int Height();

    /// Notifies the listeners if the size has changed. Ignores empty sizes, such as that of a minimised window.
    static void SetSize(int width, int height);

    /// Returns the area without notches and rounded corners, measured from the bottom left. If no insets are set, this
    /// is the whole screen.
    static Rect SafeArea();
    static void SetSafeInsets(float left, float bottom, float right, float top);
    /// Returns `LandscapeLeft` if the screen is at least as wide as it is high, otherwise `Portrait`.
    static ScreenOrientation Orientation();

    /// Returns the size of the whole display, or the size of the game's drawing area if the window hasn't set the
    /// display size yet.
    static Resolution DisplaySize();
    static void SetDisplaySize(Resolution size);
    /// Returns the resolution at which the scene is rendered before it is scaled to the screen: the requested height
    /// with the screen's aspect ratio, but at most the screen's own resolution. If the requested height is 0, the scene
    /// is rendered at full resolution. Touches, cameras and the UI always use screen pixels.
    static Resolution SceneResolution();
    static void SetResolution(int width, int height);
    /// Returns the values last passed to `SetResolution`.
    static Resolution RequestedResolution();

    static void OnSizeChange(const Delegate<void()>& changed);
    static void RemoveOnSizeChange(const Delegate<void()>& changed);
};

}  // namespace Quillory
