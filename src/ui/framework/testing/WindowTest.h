#pragma once

#include "core/lua/ScriptTest.h"
#include "engine/ui/testing/UIDriver.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/framework/windows/Window.h"

namespace Quillory {

/// Base of tests with windows: the managers that they need, scripts and the text pool, on a screen of 1920 x 1080.
class WindowTest : public ScriptTest {
protected:
    WindowTest();

    /// Adds a row to the window table, with further attributes, and its template, with further members.
    void Define(const std::string& name, const std::string& type, const std::string& attributes = "",
                const std::string& members = "");
    /// A shown script window "W" with these children, whose root is the scripts' global `root`. They also have
    /// `Get(path, class)`, and `Note(...)`, whose texts `Notes()` takes.
    void Open(const std::string& children);
    std::string Notes() { return Eval("local all = table.concat(notes, ';') notes = {} return all"); }
    static void PutTemplate(const std::string& path, const std::string& json);

    /// By its path below the root of all windows, also when it is inactive.
    SceneObject& ObjectAt(std::string_view path) const;
    template <class T>
    T& At(std::string_view path) const {
        return need(ObjectAt(path).GetComponent<T>(), "component at the path");
    }

    UIManager* windows = nullptr;
    UIDriver ui{[this] { RunFrames(1); }};
};

}  // namespace Quillory
