#pragma once

#include "engine/base/Delegate.h"

namespace Quillory {

/// The picture that the game fills, in pixels. The window sets its size; headless it is what a test sets.
class Screen {
public:
    static int Width();
    static int Height();

    /// Tells the listeners if the size is another one. A size without a pixel, as of a minimised window, is ignored.
    static void SetSize(int width, int height);
    static void OnSizeChange(const Delegate<void()>& changed);
    static void RemoveOnSizeChange(const Delegate<void()>& changed);
};

}  // namespace Quillory
