#pragma once

#include <string>

#include "ui/framework/windows/WindowType.h"

namespace pugi {
class xml_node;
}

namespace Quillory {

/// What the window table says of one window.
struct WndProf {
    std::string name;
    /// The full name of its class: "Common.LuaWindow" for those that the scripts drive.
    std::string type;
    /// The path of the window's template.
    std::string prefab;
    WindowShowMode showMode = WindowShowMode::Normal;
    WindowType wndType = WindowType::Normal;
    /// Lifts the window's canvases above others of its layer.
    int32_t sortingOrder = 0;
    /// The sound of the window, which is left to the scripts.
    std::string popSound;
    /// Whether touches go on during the window's animations.
    bool Async = true;
    /// Told to the scripts when the window hides its model.
    std::string outScreen;
    /// Whether the window's template is loaded when the game is entered.
    bool preload = false;
    /// Whether what lies behind the window is blurred.
    bool blur = false;
    /// Whether the window takes part in the show stack.
    bool stack = true;
    /// The entries of the common function page that the window wants, a bit each.
    int32_t funcValue = 0;
    /// Whether the window leaves that page as it is.
    bool ignoreFuncValue = false;
    bool renderOutsideSafeArea = false;

    /// Throws `Error` for a row that lacks something or holds a value that is none.
    static WndProf Read(const pugi::xml_node& row);
};

}  // namespace Quillory
