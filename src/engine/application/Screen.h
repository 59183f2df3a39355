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

/// The picture that the game fills, in pixels. The window sets its size; headless it is what a test sets.
class Screen {
public:
    static int Width();
    static int Height();

    /// Tells the listeners if the size is another one. A size without a pixel, as of a minimised window, is ignored.
    static void SetSize(int width, int height);

    /// What no notch or rounded corner covers, from the bottom left; all of it unless insets are set.
    static Rect SafeArea();
    static void SetSafeInsets(float left, float bottom, float right, float top);
    /// By its shape.
    static ScreenOrientation Orientation();

    /// The whole display; the screen's size until the window tells it.
    static Resolution DisplaySize();
    static void SetDisplaySize(Resolution size);
    /// The size at which the scene is drawn before it is scaled to the screen: of the screen's shape, as high as was
    /// asked for but no higher than the screen. Touches, cameras and the interface keep the screen's pixels, and the
    /// display keeps its mode. A height of 0 is that of the screen.
    static Resolution SceneResolution();
    static void SetResolution(int width, int height);
    /// What was last asked for.
    static Resolution RequestedResolution();

    static void OnSizeChange(const Delegate<void()>& changed);
    static void RemoveOnSizeChange(const Delegate<void()>& changed);
};

}  // namespace Quillory
