#pragma once

#include <bitset>

#include "ecs/framework/Factory.h"

namespace Quillory {

class Entity;
class GameEntity;

/// A part of an entity: data and a few operations. Instances are pooled, and every entity gets one that was just
/// constructed: the fields' initial values are all the reset that a class needs.
class IComponent : public Renewable {
public:
    virtual ~IComponent() = default;

    /// Called for each entity that gets the component, before that has it: sets what initial values cannot say.
    virtual void Reactivate(Entity&) {}
    /// Called when the component leaves its entity or is reset: gives back what no destructor of a field does.
    virtual void InternalDestroy() {}

    /// The entity that it serves, from `Reactivate` to the end of `InternalDestroy`.
    template <class TEntity = GameEntity>
    TEntity* GetEntity() const {
        return static_cast<TEntity*>(mEntity);
    }

private:
    friend class ContextBase;
    template <class Class>
    friend void ResetComponent(Class& component);

    Entity* mEntity = nullptr;
};

/// Calls `InternalDestroy` and sets the initial values, for a component that stays with its entity.
template <class Class>
void ResetComponent(Class& component) {
    static_assert(std::is_final_v<Class>);
    IComponent& base = component;
    Entity* entity = base.mEntity;
    base.InternalDestroy();
    Renewable::RenewAs(component);
    static_cast<IComponent&>(component).mEntity = entity;
}

/// A component without data: what counts is that the entity has it.
class TagComponent : public IComponent {};

/// Which components an entity has or a matcher names, by their indices.
using ComponentSet = std::bitset<128>;

/// The place of a component class in its world's list, which specialises this.
template <class Component>
struct ComponentIndex;

template <class Component>
inline constexpr int IndexOf = ComponentIndex<Component>::value;

template <class Component>
inline constexpr bool ComponentListed = requires { ComponentIndex<Component>::value; };

}  // namespace Quillory

/// Ends the .cpp of an entity's component class.
#define REGISTER_ENTITY_COMPONENT(Class)                                                                \
    static_assert(::Quillory::ComponentListed<Class>,                                                   \
                  #Class " is missing in the list of its world's components, such as GAME_COMPONENTS"); \
    REGISTER_FACTORY(::Quillory::IComponent, Class)
