#pragma once

#include "engine/base/Error.h"

namespace Quillory {

/// A configuration that should be there is not; the hint says what to do about it. Nothing in the game throws it:
/// `need` does that.
class ConfigNullException : public Error {
public:
    explicit ConfigNullException(const std::string& message, const std::string& hint = {})
        : Error(hint.empty() ? message : message + "\n" + hint) {}
};

}  // namespace Quillory
