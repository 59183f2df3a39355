#pragma once

#include <stdexcept>
#include <string>

namespace Quillory {

/// The project's only exception class. Functions that may throw it say so in their comments. Errors that no caller
/// handles are caught and logged where the engine calls the game.
class Error : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

[[noreturn]] void ThrowMissing(const char* what);

/// Returns a reference to the object, or throws `Error` if the pointer is null. `what` names the missing object.
template <class T>
T& need(T* object, const char* what) {
    if (!object) ThrowMissing(what);
    return *object;
}

}  // namespace Quillory
