#pragma once

#include <stdexcept>
#include <string>

namespace Quillory {

/// The project's only exception class. Functions that may throw it say so in their comments. If no caller handles the
/// error, it is caught and logged where the engine calls the game.
class Error : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

[[noreturn]] void ThrowMissing(const char* what);

/// Returns the object, or throws `Error` if it is null. For objects that the code can't work without.
template <class T>
T& need(T* object, const char* what) {
    if (!object) ThrowMissing(what);
    return *object;
}

}  // namespace Quillory
