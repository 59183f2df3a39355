#pragma once

#include "core/lua/ScriptTest.h"
#include "engine/ui/testing/UIDriver.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/framework/windows/Window.h"

namespace Quillory {

/// Base class for tests with windows. Provides scripts, the label pool, and the managers that windows need. The screen
/// size is 1920 x 1080.
class WindowTest : public ScriptTest {
protected:
    /// By default, `RunFrames` runs this many frames per second of the game's time.
    static constexpr int kFramesPerSecond = 30;
    static constexpr Vector2 kScreenCentre{1920 / 2, 1080 / 2};
    /// For `ShowWindow`, `HideWindow` and `DestroyWindow`: whether to play the window's animation.
    static constexpr bool kAnimated = true, kNotAnimated = false;

    WindowTest();

    /// Adds a window to the window table and creates its template. `attributes` is added to the table row, `members` to
    /// the template's JSON.
    void Define(const std::string& name, const std::string& type, const std::string& attributes = "",
                const std::string& members = "");
    /// Opens a script window "W" with the given children. In scripts, `root` is its root object, and `Get(path, class)`
    /// returns a component below the root.
    void Open(const std::string& children);
    /// Returns a text for each time that a script has called `Note(...)` since the last call of this function. It
    /// contains the arguments, separated by commas.
    std::vector<std::string> TakeNotes();
    static void PutTemplate(const std::string& path, const std::string& json);

    /// Returns an object by its path below the root of all windows, even if it is inactive.
    SceneObject& ObjectAt(std::string_view path) const;
    template <class T>
    T& At(std::string_view path) const {
        return need(ObjectAt(path).GetComponent<T>(), "component at the path");
    }

    UIManager* windows = nullptr;
    UIDriver ui{[this] { RunFrames(1); }};
};

}  // namespace Quillory
