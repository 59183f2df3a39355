#pragma once

#include "ecs/framework/IComponent.h"
#include "ecs/framework/Systems.h"

namespace Quillory {

/// The components and systems of a world. A component's index is its position in `components`. The systems run in the
/// order of `systems`.
struct Config {
    std::string name;
    std::vector<ListedClass<IComponent>> components;
    std::vector<ListedClass<ISystem>> systems;
    /// Indices of the components that `CreateEntity` adds to every new entity.
    std::vector<int> initComponentIndices;
    /// Indices of the components of the single entity, which holds the data of the whole world.
    std::vector<int> singleComponentIndices;
};

}  // namespace Quillory
