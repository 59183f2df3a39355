#pragma once

#include <type_traits>
#include <typeinfo>

namespace Quillory {

/// A `dynamic_cast` that knows a final class by its type alone; the compiler would search through its bases.
template <class To, class From>
To* Cast(From* from) {
    if constexpr (std::is_final_v<To> && std::is_base_of_v<From, To>) {
        return from && typeid(*from) == typeid(To) ? static_cast<To*>(from) : nullptr;
    } else {
        return dynamic_cast<To*>(from);
    }
}

}  // namespace Quillory
