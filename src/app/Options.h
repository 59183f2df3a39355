#pragma once

#include <string>

namespace Quillory {

/// What stands on the command line.
struct Options {
    bool headless = false;
    bool fast = false;
    bool checkContent = false;
    /// 0 for no end.
    int frames = 0;
    std::string installed;
    std::string data;
    /// Set when the program is to print this and end.
    std::string message;
    int exitCode = 0;

    /// Settings go straight to `Settings`.
    static Options Parse(int count, const char* const* arguments);
};

}  // namespace Quillory
