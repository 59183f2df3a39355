#pragma once

#include "engine/testing/GameTest.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/testing/UIDriver.h"

namespace Quillory {

/// Base class for UI tests. Provides an overlay canvas named "Canvas", with a reference resolution of 1920 x 1080, on a
/// screen of that size.
class UITest : public GameTest {
protected:
    /// By default, `RunFrames` runs this many frames per second of the game's time.
    static constexpr int kFramesPerSecond = 30;
    static constexpr Vector2 kScreenCentre{1920 / 2, 1080 / 2};

    UITest();

    /// Creates an object from the JSON text of an object template, as a child of the canvas. The object has the
    /// template's name, without "(Clone)". Doesn't run a frame.
    SceneObject& Make(std::string_view json);
    /// Returns the object with the given path, which starts at a child of the canvas. Also finds inactive objects.
    SceneObject& ObjectAt(std::string_view path) const;
    template <class T>
    T& At(std::string_view path) const {
        return need(ObjectAt(path).GetComponent<T>(), "component at the path");
    }
    /// Returns whether the object covers exactly these pixels, measured from the bottom left.
    ::testing::AssertionResult Covers(std::string_view path, const Rect& pixels) const;

    Canvas& canvas;
    UIDriver ui{[this] { RunFrames(1); }};
};

}  // namespace Quillory
