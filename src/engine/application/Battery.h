#pragma once

#include <string>

namespace Quillory {

/// The charge of the device.
class Battery {
public:
    /// 0 to 1, at most half a minute old; full when there is no battery or it cannot be read.
    static float Level();
    /// Where the system lists its power supplies; a test names a folder of its own.
    static void SetFolder(std::string folder);
};

}  // namespace Quillory
