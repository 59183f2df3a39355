#pragma once

#include "core/lua/ScriptClass.h"
#include "core/lua/ScriptFunction.h"
#include "engine/base/Runtime.h"

namespace Quillory {

/// The name of a member, function, variable or enumerator as the code spells it; empty for a lambda.
template <auto kMember>
constexpr std::string_view MemberName() {
    std::string_view text = __PRETTY_FUNCTION__;
    text.remove_prefix(text.find("kMember = ") + 10);
    text = text.substr(0, text.find_first_of(";]"));
    if (text.find("lambda") != text.npos) return {};
    if (text.ends_with(')')) text.remove_suffix(1);
    if (text.ends_with('>')) text = text.substr(0, text.find('<', text.find("<unnamed>") + 1));
    return text.substr(text.find_last_of(":& (") + 1);
}

/// One form of an overloaded function: `Overload<int(int, int)>(&Util::Random)`.
template <class Signature>
constexpr Signature* Overload(Signature* function) {
    return function;
}
/// One form of an overloaded method: `Overload<void(float)>(&Bar::SetSize)`.
template <class Signature, class Class>
constexpr auto Overload(Signature Class::*method) {
    return method;
}

/// Names what scripts reach in a table of functions such as `Util`. A name that the code has already can be left out.
class ScriptTableExports {
public:
    ScriptTableExports(ScriptClasses& classes, ScriptClass& target) : mClasses(classes), mClass(target) {}

    /// A function or lambda; several under one name are its forms.
    template <auto kFunction>
    void Function(std::string_view name = MemberName<kFunction>()) {
        AddFunction<kFunction, decltype(SignatureOf(kFunction))>(name);
    }
    /// Works on the stack itself and returns how many results it pushed.
    void RawFunction(std::string_view name, int (*function)(ScriptStack)) {
        Add(name, {function, [](ScriptStack) { return 0; }, &typeid(function)});
    }

    /// A variable, or a lambda that returns one.
    template <auto kVariable>
    void Property(std::string_view name = MemberName<kVariable>()) {
        using Value = decltype(Refer(kVariable));
        ScriptProperty property{[](ScriptStack stack, const ScriptObject*) {
            if constexpr (std::is_lvalue_reference_v<Value> && ScriptClassType<std::remove_reference_t<Value>>) {
                PushObject(stack, ScriptObject::Lasting(&Refer(kVariable)));
            } else {
                PushResult<Value>(stack, Refer(kVariable));
            }
        }};
        if constexpr (kIsWritable<Value>) {
            property.set = [](ScriptStack stack, const ScriptObject*, int position) {
                Refer(kVariable) = ScriptType<std::remove_reference_t<Value>>::Read(stack, position);
            };
        }
        property.ofClass = true;
        Add(name, property);
    }
    /// A member of the process-wide state that it belongs to.
    template <auto kMember>
    void StateProperty(std::string_view name = MemberName<kMember>()) {
        Property<[]() -> auto& { return StateOf(kMember).*kMember; }>(name);
    }

    template <auto kEnumerator>
    void Constant(std::string_view name = MemberName<kEnumerator>()) {
        Constant(name, static_cast<double>(kEnumerator));
    }
    void Constant(std::string_view name, double value) { mClass.constants.insert_or_assign(std::string(name), value); }

protected:
    template <class Value>
    static constexpr bool kIsWritable =
        std::is_lvalue_reference_v<Value> && std::is_copy_assignable_v<std::remove_reference_t<Value>>;

    template <auto kFunction, class Signature>
    void AddFunction(std::string_view name) {
        using Callable = ScriptCallable<Signature>;
        Add(name, {[](ScriptStack stack) { return Callable::Call(stack, kFunction); }, &Callable::Rate,
                   &typeid(Signature)});
    }
    void Add(std::string_view name, const ScriptOverload& overload);
    void Add(std::string_view name, const ScriptProperty& property);

    ScriptClasses& mClasses;
    ScriptClass& mClass;

private:
    template <class Variable>
    static Variable& Refer(Variable* variable) {
        return *variable;
    }
    template <class Lambda>
        requires std::is_class_v<Lambda>
    static decltype(auto) Refer(Lambda lambda) {
        return lambda();
    }
    template <class State, class Value>
    static State& StateOf(Value State::*) {
        return Runtime::State<State>();
    }
};

}  // namespace Quillory
