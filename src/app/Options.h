#pragma once

#include <optional>
#include <string>

#include "engine/application/Screen.h"

namespace Quillory {

/// What stands on the command line.
struct Options {
    bool headless = false;
    bool fast = false;
    bool checkContent = false;
    /// 0 for no end.
    int frames = 0;
    /// Of the window, and of the screen without one.
    Resolution size{1280, 720};
    std::string screenshot;
    std::string installed;
    std::string data;
    /// Set when the program is to print this and end.
    std::string message;
    int exitCode = 0;

    /// "1280x720"; none for anything else, and for a size that no device draws.
    static std::optional<Resolution> ParseSize(std::string_view text);
    /// Settings go straight to `Settings`.
    static Options Parse(int count, const char* const* arguments);
};

}  // namespace Quillory
