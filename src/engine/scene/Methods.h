#pragma once

#include <cstdint>
#include <string>
#include <type_traits>

#include "engine/base/Each.h"

namespace Quillory {

class SceneObject;

/// The argument for a method that is called by name. The type of the method's parameter, if any, decides which of these
/// values it receives.
struct MethodArgument {
    std::string text;
    int32_t number = 0;
    float real = 0;
    SceneObject* object = nullptr;
};

template <class Class, class Owner, class Result>
void CallWith(Class* target, Result (Owner::*method)(), const MethodArgument&) {
    (target->*method)();
}

template <class Class, class Owner, class Result, class Parameter>
void CallWith(Class* target, Result (Owner::*method)(Parameter), const MethodArgument& argument) {
    using Plain = std::remove_cvref_t<Parameter>;
    if constexpr (std::is_floating_point_v<Plain>) {
        (target->*method)(argument.real);
    } else if constexpr (std::is_integral_v<Plain> || std::is_enum_v<Plain>) {
        (target->*method)(static_cast<Plain>(argument.number));
    } else if constexpr (std::is_pointer_v<Plain>) {
        (target->*method)(argument.object);
    } else if constexpr (std::is_same_v<Plain, SceneObject>) {
        if (argument.object) (target->*method)(*argument.object);
    } else if constexpr (std::is_same_v<Plain, MethodArgument>) {
        (target->*method)(argument);
    } else {
        (target->*method)(argument.text);
    }
}

}  // namespace Quillory

/// Use this inside a component class to list the methods that can be called by name, for example with `SendMessage` or
/// by an event in an animation: `METHODS(Door, Open, Close)`.
#define METHODS(Type, ...) METHODS_AND_BASE(Type, ::Quillory::Component, __VA_ARGS__)

/// Use this instead of `METHODS` if the base class also lists methods. The methods of both classes can then be called.
#define METHODS_AND_BASE(Type, Base, ...)                                                                     \
    bool CallMethod(std::string_view methodName, const ::Quillory::MethodArgument& methodArgument) override { \
        using Owner = Type;                                                                                   \
        QUILLORY_EACH(QUILLORY_METHOD, __VA_ARGS__)                                                           \
        return Base::CallMethod(methodName, methodArgument);                                                  \
    }

#define QUILLORY_METHOD(method) \
    if (methodName == #method) return ::Quillory::CallWith(this, &Owner::method, methodArgument), true;
