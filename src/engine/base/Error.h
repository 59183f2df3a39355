#pragma once

#include <stdexcept>
#include <string>

namespace Quillory {

/// The one exception of the system: thrown where a caller is told to expect it, caught at the border to the engine.
class Error : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

[[noreturn]] void ThrowMissing(const char* what);

/// The object that the code cannot do without.
template <class T>
T& need(T* object, const char* what) {
    if (!object) ThrowMissing(what);
    return *object;
}

}  // namespace Quillory
