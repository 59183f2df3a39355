#pragma once

#include <string>

namespace Quillory {

/// The device's battery.
class Battery {
public:
    /// Returns the charge from 0 to 1, up to 30 seconds old. Returns 1 if there is no battery or it can't be read.
    static float Level();
    /// Sets the folder in which the system lists its power supplies. For tests.
    static void SetFolder(std::string folder);
};

}  // namespace Quillory
