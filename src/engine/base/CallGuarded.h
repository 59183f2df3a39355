#pragma once

#include "engine/base/Debug.h"
#include "engine/base/TypeName.h"

namespace Quillory {

/// Runs a callback. If the callback throws an exception, logs it with the class and the name of the callback, and
/// returns normally.
template <class Call>
void CallGuarded(const std::type_info& type, const char* callback, Call&& call) {
    try {
        call();
    } catch (const std::exception& error) {
        Debug::LogException(error, TypeName(type) + "." + callback);
    }
}

}  // namespace Quillory
