#pragma once

#include "ecs/framework/IComponent.h"
#include "ecs/framework/Systems.h"

namespace Quillory {

/// What a world is made of. The lists are closed: a component's place is its index, a system's its turn.
struct Config {
    std::string name;
    std::vector<ListedKind<IComponent>> components;
    std::vector<ListedKind<ISystem>> systems;
    /// The components that `CreateEntity` gives every new entity, and those that the world's single entity gets.
    std::vector<int> initComponentIndices;
    std::vector<int> singleComponentIndices;
};

}  // namespace Quillory
