#pragma once

#include <type_traits>
#include <typeinfo>

namespace Quillory {

/// A `dynamic_cast` that is faster for final classes: it only compares the type, while the compiler's version also
/// searches the base classes.
template <class To, class From>
To* Cast(From* from) {
    if constexpr (std::is_final_v<To> && std::is_base_of_v<From, To>) {
        return from && typeid(*from) == typeid(To) ? static_cast<To*>(from) : nullptr;
    } else {
        return dynamic_cast<To*>(from);
    }
}

}  // namespace Quillory
