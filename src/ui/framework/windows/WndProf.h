#pragma once

#include <string>

#include "ui/framework/windows/WindowType.h"

namespace pugi {
class xml_node;
}

namespace Quillory {

/// A row of the window table, which describes one window.
struct WndProf {
    std::string name;
    /// Full name of the window's class; "Common.LuaWindow" for windows implemented by scripts.
    std::string type;
    /// Asset path of the window's object template.
    std::string prefab;
    WindowShowMode showMode = WindowShowMode::Normal;
    WindowType wndType = WindowType::Normal;
    /// Sorting order of the window within its layer.
    int32_t sortingOrder = 0;
    /// The window's sound. Only used by scripts.
    std::string popSound;
    /// Whether the player can use the UI during the window's animations.
    bool Async = true;
    /// Only used by windows in Lua. Their function `HideModel` receives this text as its argument.
    std::string outScreen;
    /// Whether the window's template is loaded when the game starts.
    bool preload = false;
    /// Whether the scene behind the window is blurred.
    bool blur = false;
    /// Whether the window is part of the stack of shown windows.
    bool stack = true;
    /// Bit flags of the entries that "CommonFuncWindow" shows for this window. If 0, "CommonFuncWindow" is hidden.
    int32_t funcValue = 0;
    /// Whether showing this window leaves "CommonFuncWindow" unchanged.
    bool ignoreFuncValue = false;
    bool renderOutsideSafeArea = false;

    /// Reads a row of the window table. Throws `Error` if a required attribute is missing or a value is invalid.
    static WndProf Read(const pugi::xml_node& row);
};

}  // namespace Quillory
