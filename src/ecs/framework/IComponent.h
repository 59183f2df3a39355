#pragma once

#include <bitset>

#include "ecs/framework/Factory.h"

namespace Quillory {

class Entity;
class GameEntity;

/// Base class of components. Instances are pooled, and reconstructed before they are reused, so all fields start with
/// their initial values.
class IComponent : public ReusableObject {
public:
    virtual ~IComponent() = default;

    /// Called before the component is added to an entity. Override it if a field's initial value depends on the entity.
    virtual void Reactivate(Entity&) {}
    /// Called when the component is removed or reset. Override it to release what the fields' destructors don't.
    virtual void InternalDestroy() {}

    /// Returns the component's entity. Valid from `Reactivate` until `InternalDestroy` has returned.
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

/// Resets a component that stays on its entity: calls `InternalDestroy` and restores the initial values.
template <class Class>
void ResetComponent(Class& component) {
    static_assert(std::is_final_v<Class>);
    IComponent& base = component;
    Entity* entity = base.mEntity;
    base.InternalDestroy();
    ReusableObject::ReconstructAs(component);
    static_cast<IComponent&>(component).mEntity = entity;
}

/// Base class of components without data, whose mere presence marks an entity.
class TagComponent : public IComponent {};

/// A set of component indices.
using ComponentSet = std::bitset<128>;

/// Index of a component class in its world's list. Each world specialises this for its own components.
template <class Component>
struct ComponentIndex;

template <class Component>
inline constexpr int IndexOf = ComponentIndex<Component>::value;

template <class Component>
inline constexpr bool ComponentListed = requires { ComponentIndex<Component>::value; };

}  // namespace Quillory

/// Registers a component class. Use it at the end of the class's .cpp file.
#define REGISTER_ENTITY_COMPONENT(Class)                                                                  \
    static_assert(::Quillory::ComponentListed<Class>,                                                     \
                  #Class " is missing from the list of its world's components, such as GAME_COMPONENTS"); \
    REGISTER_FACTORY(::Quillory::IComponent, Class)
