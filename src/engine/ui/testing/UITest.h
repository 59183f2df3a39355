#pragma once

#include "engine/testing/GameTest.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/testing/UIDriver.h"

namespace Quillory {

/// Base of tests of the toolkit: an overlay canvas "Canvas" made for 1920 x 1080, on a screen of that size.
class UITest : public GameTest {
protected:
    UITest();

    /// A template below the canvas, under its own name. No frame is run.
    SceneObject& Make(std::string_view json);
    /// By its path below the canvas, also when it is inactive.
    SceneObject& ObjectAt(std::string_view path) const;
    template <class T>
    T& At(std::string_view path) const {
        return need(ObjectAt(path).GetComponent<T>(), "component at the path");
    }
    /// Whether the object covers these pixels, counted from the bottom left.
    ::testing::AssertionResult Covers(std::string_view path, const Rect& pixels) const;

    Canvas& canvas;
    UIDriver ui{[this] { RunFrames(1); }};
};

}  // namespace Quillory
