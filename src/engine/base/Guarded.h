#pragma once

#include "engine/base/Debug.h"
#include "engine/base/TypeName.h"

namespace Quillory {

/// Calls back into other code: an error that leaves it is logged with the class and the name of the callback, and the
/// caller goes on.
template <class Call>
void Guarded(const std::type_info& type, const char* callback, Call&& call) {
    try {
        call();
    } catch (const std::exception& error) {
        Debug::LogException(error, TypeName(type) + "." + callback);
    }
}

}  // namespace Quillory
