#pragma once

#include "engine/scene/Component.h"

namespace Quillory {

/// The classes that templates and scripts add by name.
class ComponentClass {
public:
    using Factory = std::unique_ptr<Component> (*)();

    ComponentClass(const char* name, Factory factory);

    /// None for an unknown name.
    static std::unique_ptr<Component> Make(std::string_view name);
    static bool Known(std::string_view name);
};

}  // namespace Quillory

/// Ends the .cpp of a component class that is made by its name.
#define REGISTER_COMPONENT(Class)                                                          \
    static const ::Quillory::ComponentClass Class##Registration(                           \
        #Class, []() -> std::unique_ptr<::Quillory::Component> { return std::make_unique<Class>(); });
