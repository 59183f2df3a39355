#pragma once

#include <memory>
#include <string>
#include <vector>

#include "ecs/framework/Renewable.h"
#include "engine/base/Error.h"

namespace Quillory {

template <class Base>
using Factory = std::unique_ptr<Base> (*)();

template <class Base, class Class>
std::unique_ptr<Base> MakeNew() {
    auto made = std::make_unique<Class>();
    if constexpr (std::is_base_of_v<Renewable, Class>) Renewable::Remember(*made);
    return made;
}

/// Makes objects of a class that stands in a closed list. The class's own file puts the factory in, before `main`.
template <class Base, class Class>
inline Factory<Base> FactoryOf = nullptr;

/// An entry of a closed list.
template <class Base>
struct ListedKind {
    std::string name;
    const Factory<Base>* make;
};

/// Throws `Error` for the first entry whose class has put no factory in: whoever uses the list would only miss it.
template <class Base>
void NeedClasses(const std::string& owner, const std::vector<ListedKind<Base>>& kinds) {
    for (const ListedKind<Base>& kind : kinds) {
        if (!*kind.make) throw Error(owner + " lists " + kind.name + ", which is no class");
    }
}

}  // namespace Quillory

#define REGISTER_FACTORY(Base, Class)                                                             \
    [[maybe_unused]] static const auto Class##Registration = ::Quillory::FactoryOf<Base, Class> = \
        &::Quillory::MakeNew<Base, Class>;
