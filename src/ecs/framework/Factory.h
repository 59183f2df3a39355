#pragma once

#include <memory>
#include <string>
#include <vector>

#include "ecs/framework/ReusableObject.h"
#include "engine/base/Error.h"

namespace Quillory {

template <class Base>
using Factory = std::unique_ptr<Base> (*)();

template <class Base, class Class>
std::unique_ptr<Base> MakeNew() {
    auto object = std::make_unique<Class>();
    if constexpr (std::is_base_of_v<ReusableObject, Class>) ReusableObject::StoreClass(*object);
    return object;
}

/// Function that creates an instance of `Class`. Null unless the class is registered with `REGISTER_FACTORY`, which
/// happens before `main` starts.
template <class Base, class Class>
inline Factory<Base> FactoryOf = nullptr;

/// An entry in a list of classes, such as the components of a world.
template <class Base>
struct ListedClass {
    std::string name;
    const Factory<Base>* make;
};

/// Throws `Error` if a listed class isn't registered.
template <class Base>
void RequireRegistered(const std::string& owner, const std::vector<ListedClass<Base>>& classes) {
    for (const ListedClass<Base>& listed : classes) {
        if (!*listed.make) throw Error(owner + " lists " + listed.name + ", which isn't registered");
    }
}

}  // namespace Quillory

#define REGISTER_FACTORY(Base, Class)                                                             \
    [[maybe_unused]] static const auto Class##Registration = ::Quillory::FactoryOf<Base, Class> = \
        &::Quillory::MakeNew<Base, Class>;
