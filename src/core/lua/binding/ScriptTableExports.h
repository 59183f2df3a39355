#pragma once

#include "core/lua/binding/ScriptFunction.h"
#include "engine/base/Runtime.h"

namespace Quillory {

struct ScriptClass;
struct ScriptOverload;

/// Selects an overload of a function: `Overload<int(int, int)>(&Util::Random)`.
template <class Signature>
consteval Signature* Overload(Signature* function) {
    return function;
}
/// Selects an overload of a method: `Overload<void(float)>(&Bar::SetSize)`.
template <class Signature, class Class>
consteval auto Overload(Signature Class::*method) {
    return method;
}

/// Default value for an argument that is nil or missing.
struct ScriptDefault {
    ScriptDefault(bool flag) : type(ScriptStack::Type::Bool), number(flag) {}
    ScriptDefault(const char* text) : type(ScriptStack::Type::String), text(text) {}
    ScriptDefault(std::nullptr_t) {}
    template <class Number>
        requires std::is_arithmetic_v<Number> || std::is_enum_v<Number>
    ScriptDefault(Number number) : type(ScriptStack::Type::Number), number(static_cast<double>(number)) {}

    ScriptStack::Type type = ScriptStack::Type::Nil;
    double number = 0;
    const char* text = nullptr;
};

/// Represents a function that has just been exported. Use it to set default values for the function's parameters.
class ExportedFunction {
public:
    explicit ExportedFunction(ScriptOverload* overload) : mOverload(overload) {}
    /// Sets the default values of the last parameters: `Defaults({true, 1})`.
    void Defaults(std::initializer_list<ScriptDefault> values);

private:
    ScriptOverload* mOverload;
};

/// A value that scripts access like a field. It is either a variable, and has an `accessor` and `locate`; or it has a
/// getter and perhaps a setter.
struct ScriptProperty {
    /// The class whose objects have the property; null for a static property.
    const std::type_info* owner = nullptr;

    /// Reads and writes the variable. Null if the property has a getter.
    const ScriptAccessor* accessor = nullptr;
    /// Returns the variable's address. `object` is null for a static property.
    const void* (*locate)(void* object) = nullptr;

    ScriptCallable get;
    /// Empty if the property is read-only.
    ScriptCallable set;

    bool IsStatic() const { return !owner; }
};

/// How to find the twin of an object. Twins are two objects that scripts use as a single object, such as a
/// `RectTransform` and its `Transform`.
struct ScriptTwin {
    const std::type_info* type = nullptr;
    /// Returns the twin of `object`, such as the `Transform` of a `RectTransform`. Empty if there is none.
    ScriptObject (*find)(void* object) = nullptr;
    /// Whether scripts receive the object that `find` returns, instead of the original one.
    bool replaces = false;
};

/// Declares the members of a function table, such as `Util`, that scripts can access. Names can be omitted if they are
/// the same as in C++.
class ScriptTableExports {
public:
    explicit ScriptTableExports(ScriptClass& target) : mClass(target) {}

    /// Exports a function, lambda or method. Exports with the same name are overloads.
    template <auto kMember>
    ExportedFunction Function(const char* name = nullptr) {
        return Add(name, __PRETTY_FUNCTION__, kScriptCallable<kMember>);
    }
    /// Exports a function that reads its arguments from the stack and pushes its results itself. The function must
    /// return the number of results.
    void RawFunction(const char* name, int (*function)(ScriptStack));

    /// Exports a variable, or a lambda that returns a value or a reference to a variable.
    template <auto kMember>
    void Property(const char* name = nullptr) {
        Add(name, __PRETTY_FUNCTION__, kOfStatic<kMember>);
    }
    /// Exports a field of an object that exists once per game, in `Runtime::State`: for
    /// `GameStateProperty<&Score::red>`, scripts access `Runtime::State<Score>().red`.
    template <auto kMember>
    void GameStateProperty(const char* name = nullptr) {
        Add(name, __PRETTY_FUNCTION__, kOfState<kMember>);
    }

    template <auto kMember>
    void Constant(const char* name = nullptr) {
        using Value = decltype(kMember);
        if constexpr (std::is_enum_v<Value> && !ListedEnum<Value>)
            kScriptEnum<Value>.Add(static_cast<int64_t>(kMember));
        Add(name, __PRETTY_FUNCTION__, static_cast<double>(kMember));
    }
    void Constant(std::string_view name, double value);

protected:
    // `prettyFunction` is the caller's __PRETTY_FUNCTION__, which contains the member's C++ name. This name is used if
    // `name` is null.
    ExportedFunction Add(const char* name, const char* prettyFunction, const ScriptCallable& function);
    void Add(const char* name, const char* prettyFunction, const ScriptProperty& property);
    void Add(const char* name, const char* prettyFunction, double constant);
    void SetTwin(const ScriptTwin& twin);

    /// Whether a function with this result type returns a reference to a variable, which scripts can change. Otherwise,
    /// the function is a getter.
    template <class Result>
    static constexpr bool kIsVariable =
        std::is_lvalue_reference_v<Result> && !std::is_const_v<std::remove_reference_t<Result>> &&
        !std::is_base_of_v<Tracked, std::remove_cvref_t<Result>>;

    /// Describes a static property: how scripts read and write `kMember`, which is a variable or a function.
    template <auto kMember>
    static consteval ScriptProperty OfStatic() {
        using Member = decltype(kMember);
        constexpr bool kPointsToVariable = std::is_pointer_v<Member> && std::is_object_v<std::remove_pointer_t<Member>>;
        if constexpr (kPointsToVariable) {
            // Such as `&Door::count`. `locate` returns the variable's address, and `accessor` reads and writes it
            // there.
            return {.accessor = &kScriptAccessor<std::remove_pointer_t<Member>>,
                    .locate = [](void*) -> const void* { return kMember; }};
        } else if constexpr (kIsVariable<decltype(kMember())>) {
            // A function that returns a reference to a variable.
            return {.accessor = &kScriptAccessor<std::remove_reference_t<decltype(kMember())>>,
                    .locate = [](void*) -> const void* { return &kMember(); }};
        } else {
            // A function that returns a value.
            return {.get = kScriptCallable<kMember>};
        }
    }
    template <auto kMember>
    static constexpr ScriptProperty kOfStatic = OfStatic<kMember>();

private:
    template <auto kMember, class State, class Value>
    static consteval ScriptProperty OfState(Value State::*) {
        return {.accessor = &kScriptAccessor<Value>,
                .locate = [](void*) -> const void* { return &(Runtime::State<State>().*kMember); }};
    }
    template <auto kMember>
    static constexpr ScriptProperty kOfState = OfState<kMember>(kMember);

    ScriptClass& mClass;
};

}  // namespace Quillory
