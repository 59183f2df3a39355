#pragma once

#include <optional>
#include <string>

#include "engine/application/Screen.h"

namespace Quillory {

/// Command line options of the game.
struct Options {
    bool headless = false;
    bool fast = false;
    bool checkContent = false;
    /// Number of frames to run; 0 for no limit.
    int frames = 0;
    /// Size of the window or, if there is none, of the simulated screen.
    Resolution size{1280, 720};
    std::string screenshot;
    std::string installed;
    std::string data;
    /// Text to print. If not empty, the program only prints this text and exits with `exitCode`.
    std::string message;
    int exitCode = 0;

    /// Parses a size such as "1280x720". Nullopt if the text is malformed, or the size is too small or too large.
    static std::optional<Resolution> ParseSize(std::string_view text);
    /// Parses the command line. Values for settings are stored in `Settings`.
    static Options Parse(int count, const char* const* arguments);
};

}  // namespace Quillory
