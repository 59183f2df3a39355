#pragma once

#include "ecs/framework/IComponent.h"
#include "ecs/framework/Systems.h"

namespace Quillory {

/// What a world is made of. The lists are closed: a component's place is its index, a system's its turn.
struct Config {
    struct ComponentKind {
        std::string name;
        const Factory<IComponent>* make;
    };
    struct SystemKind {
        std::string name;
        const Factory<ISystem>* make;
    };

    std::string name;
    std::vector<ComponentKind> components;
    std::vector<SystemKind> systems;
    /// What every entity gets that is made with `CreateEntity`, and what the world's single entity gets.
    std::vector<int> initComponentIndices;
    std::vector<int> singleComponentIndices;
};

}  // namespace Quillory
