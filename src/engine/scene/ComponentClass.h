#pragma once

#include "engine/scene/Component.h"

namespace Quillory {

class FieldList;

/// Describes a component class, including its stored fields. Object templates and scripts use it to create components
/// by name.
class ComponentClass {
public:
    using Factory = std::unique_ptr<Component> (*)();
    using FieldsOf = const FieldList& (*)();
    using AddressOf = void* (*)(Component&);
    using Test = bool (*)(const Component&);

    ComponentClass(const char* name, Factory make, FieldsOf fields, AddressOf address, Test matches);

    /// Returns null if the name is unknown.
    static const ComponentClass* Find(std::string_view name);

    std::string_view Name() const { return mName; }
    std::unique_ptr<Component> Make() const { return mMake(); }
    /// Whether the component is of this class or one derived from it.
    bool Matches(const Component& component) const { return mMatches(component); }
    /// Returns the stored fields; null if the class has none.
    const FieldList* Fields() const { return mFields ? &mFields() : nullptr; }
    /// Returns a pointer to the component, converted to its own class. To read or write one of the `Fields()`, pass
    /// this pointer as the field's owner.
    void* Address(Component& component) const { return mAddress(component); }

    template <class T>
    static ComponentClass Of(const char* name) {
        FieldsOf fields = nullptr;
        if constexpr (requires { T::Fields(); }) fields = &T::Fields;
        return ComponentClass(
            name, &Component::Make<T>, fields,
            [](Component& component) -> void* { return static_cast<T*>(&component); },
            [](const Component& component) { return dynamic_cast<const T*>(&component) != nullptr; });
    }

private:
    const char* mName;
    Factory mMake;
    FieldsOf mFields;
    AddressOf mAddress;
    Test mMatches;
};

}  // namespace Quillory

/// Makes a component class available by name. Put this at the end of the class's .cpp file.
#define REGISTER_COMPONENT(Class) static const auto Class##Registration = ::Quillory::ComponentClass::Of<Class>(#Class);
