#pragma once

#include "engine/base/Error.h"

namespace Quillory {

/// Thrown if a required configuration is missing. `hint` says what to do about it. Unused: the game calls `need`
/// instead.
class ConfigNullException : public Error {
public:
    explicit ConfigNullException(const std::string& message, const std::string& hint = {})
        : Error(hint.empty() ? message : message + "\n" + hint) {}
};

}  // namespace Quillory
