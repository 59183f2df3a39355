#pragma once

#include "ecs/framework/Config.h"
#include "ecs/framework/IdComponent.h"

// Macros for a world's list of components, which is itself a macro: `#define LIST(X) X(Class, accessor) ...`. For
// example, `LIST(COMPONENT_FORWARD)` declares the classes.

#define COMPONENT_FORWARD(Class, accessor) class Class;

/// Enumerators for the component indices. They start at 1, because `IdComponent` is 0.
#define COMPONENT_MEMBER(Class, accessor) Quillory_ECS_GameCore_##Class,

/// Accessors for the entity class. To call one, include the component's header.
#define COMPONENT_ACCESSOR(Class, accessor) \
    template <class Component = Class>      \
    Component* accessor() const {           \
        return GetComponent<Component>();   \
    }

/// Entries of `Config::components` and `Config::systems`.
#define ID_COMPONENT_ENTRY \
    { "Quillory.ECS.IdComponent", &FactoryOf<IComponent, IdComponent> }
#define COMPONENT_ENTRY(Class, accessor) {"Quillory.ECS.GameCore." #Class, &FactoryOf<IComponent, Class>},
#define SYSTEM_ENTRY(Class) {"Quillory.ECS.GameCore." #Class, &FactoryOf<ISystem, Class>},

/// Declares a system class, and sets `SystemListed` for it, so that `REGISTER_SYSTEM` accepts the class.
#define SYSTEM_FORWARD(Class) \
    class Class;              \
    template <>               \
    inline constexpr bool SystemListed<Class> = true;
