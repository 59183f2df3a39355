#pragma once

#include "core/lua/ScriptTest.h"
#include "engine/ui/testing/UIDriver.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/framework/windows/Window.h"

namespace Quillory {

/// Base class of tests with windows. Provides the managers that they need, scripts and the label pool. The screen's
/// size is 1920 x 1080.
class WindowTest : public ScriptTest {
protected:
    WindowTest();

    /// Adds a window to the window table and creates its template. `attributes` is added to its row in the table,
    /// `members` to the JSON of its template.
    void Define(const std::string& name, const std::string& type, const std::string& attributes = "",
                const std::string& members = "");
    /// Opens a script window "W" with these children. In scripts, `root` is its root object, and `Get(path, class)`
    /// returns a component below it. Texts that scripts pass to `Note(...)` are returned and cleared by `Notes()`.
    void Open(const std::string& children);
    std::string Notes() { return Eval("local all = table.concat(notes, ';') notes = {} return all"); }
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
