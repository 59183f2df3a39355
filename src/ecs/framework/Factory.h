#pragma once

#include <memory>

#include "ecs/framework/Renewable.h"

namespace Quillory {

template <class Base>
using Factory = std::unique_ptr<Base> (*)();

template <class Base, class Class>
std::unique_ptr<Base> MakeNew() {
    auto made = std::make_unique<Class>();
    if constexpr (std::is_base_of_v<Renewable, Class>) Renewable::Remember(*made);
    return made;
}

/// Makes objects of a class that stands in a closed list. The class's own file puts it in, before `main`; the user of a
/// list refuses one that is empty.
template <class Base, class Class>
inline Factory<Base> FactoryOf = nullptr;

}  // namespace Quillory

#define REGISTER_FACTORY(Base, Class)                                                             \
    [[maybe_unused]] static const auto Class##Registration = ::Quillory::FactoryOf<Base, Class> = \
        &::Quillory::MakeNew<Base, Class>;
