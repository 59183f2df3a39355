#pragma once

#include <bitset>

#include "ecs/framework/Factory.h"

namespace Quillory {

class Entity;

/// A part of an entity: data and a few operations. Instances are pooled and serve many entities, one after another.
class IComponent {
public:
    virtual ~IComponent() = default;

    /// For every new owner, the first one too: back to the state of a new instance.
    virtual void Reactivate(Entity& entity) = 0;
    /// On the way back to the pool: lets go of everything it refers to.
    virtual void InternalDestroy() = 0;
};

/// A component without data: what counts is that the entity has it.
class TagComponent : public IComponent {
public:
    void Reactivate(Entity&) override {}
    void InternalDestroy() override {}
};

/// Which components an entity has or a matcher names, by their indices.
using ComponentSet = std::bitset<128>;

/// The place of a component class in its world's list, which specialises this.
template <class Component>
struct ComponentIndex;

template <class Component>
inline constexpr int IndexOf = ComponentIndex<Component>::value;

}  // namespace Quillory

/// Ends the .cpp of an entity's component class.
#define REGISTER_ENTITY_COMPONENT(Class)            \
    static_assert(::Quillory::IndexOf<Class> >= 0); \
    REGISTER_FACTORY(::Quillory::IComponent, Class)
