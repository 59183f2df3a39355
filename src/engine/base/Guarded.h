#pragma once

#include "engine/base/Debug.h"
#include "engine/base/TypeName.h"

namespace Quillory {

/// Runs a callback. If it throws, the error is logged with the class and the name of the callback, and the caller
/// continues.
template <class Call>
void Guarded(const std::type_info& type, const char* callback, Call&& call) {
    try {
        call();
    } catch (const std::exception& error) {
        Debug::LogException(error, TypeName(type) + "." + callback);
    }
}

}  // namespace Quillory
