#pragma once

#include <string>

namespace Quillory {

class Battery {
public:
    /// Returns the charge from 0 to 1, or 1 if there is no battery or it can't be read. The value may be up to 30
    /// seconds old.
    static float Level();
    /// Sets the folder in which the system lists its power supplies. For tests.
    static void SetFolder(std::string folder);
};

}  // namespace Quillory
