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
    /// The full name of the window's class. "Common.LuaWindow" if it is implemented by scripts.
    std::string type;
    /// The path of the window's template.
    std::string prefab;
    WindowShowMode showMode = WindowShowMode::Normal;
    WindowType wndType = WindowType::Normal;
    /// Added to the sorting order of the window's layer.
    int32_t sortingOrder = 0;
    /// The window's sound. Only the scripts use it.
    std::string popSound;
    /// Whether the player can touch the UI during the window's animations.
    bool Async = true;
    /// Passed to the scripts when the window hides its model.
    std::string outScreen;
    /// Whether the window's template is loaded when the game starts.
    bool preload = false;
    /// Whether the scene behind the window is blurred.
    bool blur = false;
    /// Whether the window is part of the stack of shown windows.
    bool stack = true;
    /// The entries of the common function page that the window requests, one bit each.
    int32_t funcValue = 0;
    /// Whether the window leaves the common function page as it is.
    bool ignoreFuncValue = false;
    bool renderOutsideSafeArea = false;

    /// Reads a row of the window table. Throws `Error` if the row lacks a required attribute or contains an invalid
    /// value.
    static WndProf Read(const pugi::xml_node& row);
};

}  // namespace Quillory
