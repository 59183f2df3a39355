#pragma once

#include "ecs/framework/Config.h"
#include "ecs/framework/IdComponent.h"

// What a world makes of its list of components, `#define LIST(X) X(Class, accessor) ...`: `LIST(COMPONENT_FORWARD)`.

#define COMPONENT_FORWARD(Class, accessor) class Class;

/// Members of the enumeration of the indices, `IdComponent` being 0.
#define COMPONENT_MEMBER(Class, accessor) Quillory_ECS_GameCore_##Class,

/// Members of the entity class. The user of an accessor includes the component's header.
#define COMPONENT_ACCESSOR(Class, accessor) \
    template <class Component = Class>      \
    Component* accessor() const {           \
        return GetComponent<Component>();   \
    }

/// Entries of `Config::components` and `Config::systems`.
#define ID_COMPONENT_KIND \
    { "Quillory.ECS.IdComponent", &FactoryOf<IComponent, IdComponent> }
#define COMPONENT_KIND(Class, accessor) {"Quillory.ECS.GameCore." #Class, &FactoryOf<IComponent, Class>},
#define SYSTEM_KIND(Class) {"Quillory.ECS.GameCore." #Class, &FactoryOf<ISystem, Class>},

/// Gives a system class its place.
#define SYSTEM_FORWARD(Class) \
    class Class;              \
    template <>               \
    inline constexpr bool SystemListed<Class> = true;
