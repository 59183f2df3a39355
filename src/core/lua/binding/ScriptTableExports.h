#pragma once

#include "core/lua/binding/ScriptFunction.h"
#include "engine/base/Runtime.h"

namespace Quillory {

struct ScriptClass;
struct ScriptForm;

/// One form of an overloaded function: `Overload<int(int, int)>(&Util::Random)`.
template <class Signature>
consteval Signature* Overload(Signature* function) {
    return function;
}
/// One form of an overloaded method: `Overload<void(float)>(&Bar::SetSize)`.
template <class Signature, class Class>
consteval auto Overload(Signature Class::*method) {
    return method;
}

/// What stands in for an argument that is nil or left out.
struct ScriptDefault {
    ScriptDefault(bool flag) : kind(ScriptStack::Kind::Bool), number(flag) {}
    ScriptDefault(const char* text) : kind(ScriptStack::Kind::Text), text(text) {}
    ScriptDefault(std::nullptr_t) {}
    template <class Number>
        requires std::is_arithmetic_v<Number> || std::is_enum_v<Number>
    ScriptDefault(Number number) : kind(ScriptStack::Kind::Number), number(static_cast<double>(number)) {}

    ScriptStack::Kind kind = ScriptStack::Kind::Nothing;
    double number = 0;
    const char* text = nullptr;
};

/// A function that has just been exported.
class ScriptExported {
public:
    explicit ScriptExported(ScriptForm* form) : mForm(form) {}
    /// Gives default values to the function's last parameters: `Defaults({true, 1})`.
    void Defaults(std::initializer_list<ScriptDefault> values);

private:
    ScriptForm* mForm;
};

/// A value that scripts read and write like a field: a place in memory, or functions that take the object.
struct ScriptProperty {
    /// The class whose objects have the property; none for a property of the class itself.
    const std::type_info* owner = nullptr;
    const ScriptPlace* place = nullptr;
    const void* (*locate)(void* object) = nullptr;
    ScriptCallable get;
    ScriptCallable set;
};

/// Another class whose objects are one with these to scripts, such as a rectangle with its element's transform.
struct ScriptTwin {
    const std::type_info* type = nullptr;
    /// The other object; empty when there is none.
    ScriptObject (*find)(void* object) = nullptr;
    /// Whether scripts always get the other object in place of this one.
    bool replaces = false;
};

/// Names what scripts reach in a table of functions such as `Util`. A name that the code has already can be left out.
class ScriptTableExports {
public:
    explicit ScriptTableExports(ScriptClass& target) : mClass(target) {}

    /// Exports a function, lambda or method; several under one name are its forms.
    template <auto kMember>
    ScriptExported Function(const char* name = nullptr) {
        return Add(name, __PRETTY_FUNCTION__, kScriptCallable<kMember>);
    }
    /// Exports a function that works on the stack itself and returns how many results it pushed.
    void RawFunction(const char* name, int (*function)(ScriptStack));

    /// Exports a variable, or a lambda that returns one or a value.
    template <auto kMember>
    void Property(const char* name = nullptr) {
        Add(name, __PRETTY_FUNCTION__, kOfClass<kMember>);
    }
    /// Exports a field of the process-wide state that it belongs to.
    template <auto kMember>
    void StateProperty(const char* name = nullptr) {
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
    // Without a name, it is cut from `spelled`, the compiler's text for a function that ends in "kMember = ...".
    ScriptExported Add(const char* name, const char* spelled, const ScriptCallable& function);
    void Add(const char* name, const char* spelled, const ScriptProperty& property);
    void Add(const char* name, const char* spelled, double constant);
    void SetTwin(const ScriptTwin& twin);

    template <class Result>
    static constexpr bool kIsPlace =
        std::is_lvalue_reference_v<Result> && !std::is_const_v<std::remove_reference_t<Result>> &&
        !std::is_base_of_v<Tracked, std::remove_cvref_t<Result>>;

    template <auto kMember>
    static consteval ScriptProperty OfClass() {
        using Member = decltype(kMember);
        if constexpr (std::is_object_v<std::remove_pointer_t<Member>> && std::is_pointer_v<Member>) {
            return {nullptr, &kScriptPlace<std::remove_pointer_t<Member>>,
                    [](void*) -> const void* { return kMember; }};
        } else if constexpr (kIsPlace<decltype(kMember())>) {
            return {nullptr, &kScriptPlace<std::remove_reference_t<decltype(kMember())>>,
                    [](void*) -> const void* { return &kMember(); }};
        } else {
            return {.get = kScriptCallable<kMember>};
        }
    }
    template <auto kMember>
    static constexpr ScriptProperty kOfClass = OfClass<kMember>();

private:
    template <auto kMember, class State, class Value>
    static consteval ScriptProperty OfState(Value State::*) {
        return {nullptr, &kScriptPlace<Value>,
                [](void*) -> const void* { return &(Runtime::State<State>().*kMember); }};
    }
    template <auto kMember>
    static constexpr ScriptProperty kOfState = OfState<kMember>(kMember);

    ScriptClass& mClass;
};

}  // namespace Quillory
