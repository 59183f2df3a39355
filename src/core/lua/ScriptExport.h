#pragma once

#include "core/lua/ScriptTableExports.h"

namespace Quillory {

/// Names what scripts reach in a class and in its objects.
template <class Class>
class ScriptClassExports : public ScriptTableExports {
public:
    using ScriptTableExports::ScriptTableExports;

    /// `Name.New(...)` makes an object that belongs to the script.
    template <class... Parameters>
    void Constructor() {
        using Made = std::shared_ptr<Class>;
        AddFunction<&std::make_shared<Class, Parameters...>, ScriptSignature<Made, Parameters...>>("New");
    }

    /// An exported class or interface whose members the objects have too.
    template <class Base>
    void BaseClass();

    /// Also methods, which scripts call with ":".
    template <auto kFunction>
    void Function(std::string_view name = MemberName<kFunction>()) {
        using Signature = decltype(SignatureOf(kFunction));
        if constexpr (std::is_member_function_pointer_v<decltype(kFunction)>) {
            AddFunction<kFunction, decltype(WithObject(Signature()))>(name);
        } else {
            AddFunction<kFunction, Signature>(name);
        }
    }

    /// A field of the objects, a method or lambda that takes the object and returns one, or a variable of the class.
    template <auto kMember>
    void Property(std::string_view name = MemberName<kMember>()) {
        if constexpr (!std::is_invocable_v<decltype(kMember), Class&>) {
            ScriptTableExports::Property<kMember>(name);
        } else {
            using Value = std::invoke_result_t<decltype(kMember), Class&>;
            ScriptProperty property{&Get<kMember>};
            if constexpr (kIsWritable<Value>) {
                property.set = [](ScriptStack stack, const ScriptObject* object, int position) {
                    std::invoke(kMember, Object<Class>(object)) =
                        ScriptType<std::remove_reference_t<Value>>::Read(stack, position);
                };
            }
            Add(name, property);
        }
    }
    template <auto kGetter, auto kSetter>
    void Property(std::string_view name) {
        using Value = std::remove_cvref_t<std::invoke_result_t<decltype(kGetter), Class&>>;
        Add(name, {&Get<kGetter>, [](ScriptStack stack, const ScriptObject* object, int position) {
                       std::invoke(kSetter, Object<Class>(object), ScriptType<Value>::Read(stack, position));
                   }});
    }

private:
    template <class Result, class Self, class... Parameters>
    static auto WithObject(ScriptSignature<Result, Self&, Parameters...>)
        -> ScriptSignature<Result, std::conditional_t<std::is_const_v<Self>, const Class&, Class&>, Parameters...>;

    template <class Self>
    static Self& Object(const ScriptObject* object) {
        Self* found = object->Get<Self>();
        if (!found) throw Error(TypeName<Class>() + (object->Alive() ? " may only be read" : " is gone"));
        return *found;
    }

    template <auto kMember>
    static void Get(ScriptStack stack, const ScriptObject* object) {
        if constexpr (std::is_invocable_v<decltype(kMember), const Class&>) {
            if (!object->Get<Class>()) return Push(stack, *object, std::invoke(kMember, Object<const Class>(object)));
        }
        Push(stack, *object, std::invoke(kMember, Object<Class>(object)));
    }

    template <class Value>
    static void Push(ScriptStack stack, const ScriptObject& object, Value&& value) {
        using Plain = std::remove_cvref_t<Value>;
        constexpr bool kIsPart = std::is_lvalue_reference_v<Value> && ScriptClassType<Plain> &&
                                 !std::is_base_of_v<Tracked, Plain> && !kOutlivesScripts<Plain>;
        if constexpr (kIsPart) {
            PushObject(stack, object.Part(&value));
        } else {
            PushResult<Value>(stack, std::forward<Value>(value));
        }
    }
};

template <class Class>
template <class Base>
void ScriptClassExports<Class>::BaseClass() {
    alignas(Class) static const char place[sizeof(Class)] = {};
    const auto* object = reinterpret_cast<const Class*>(place);
    ScriptClass::Base link{&mClasses.Of(typeid(Base)), 0, nullptr};
    link.shift = reinterpret_cast<const char*>(static_cast<const Base*>(object)) - place;
    if constexpr (std::is_polymorphic_v<Base>) {
        link.whole = [](const void* part) -> const void* {
            return dynamic_cast<const Class*>(static_cast<const Base*>(part));
        };
    }
    mClass.bases.push_back(link);
}

/// An export that waits for the first script state; see the macros below.
class ScriptExport {
public:
    template <class Class>
    ScriptExport(const char* name, void (*describe)(ScriptClassExports<Class>&))
        : ScriptExport(name, &typeid(Class), reinterpret_cast<Describe>(describe), [](Describe call, auto&... target) {
              ScriptClassExports<Class> exports(target...);
              reinterpret_cast<void (*)(ScriptClassExports<Class>&)>(call)(exports);
          }) {}
    ScriptExport(const char* name, void (*describe)(ScriptTableExports&));

    static const std::vector<ScriptExport>& All() { return List(); }

    const char* Name() const { return mName; }
    /// None for a table of functions.
    const std::type_info* Type() const { return mType; }
    void Run(ScriptClasses& classes, ScriptClass& target) const { mRun(mDescribe, classes, target); }

private:
    using Describe = void (*)();
    using Runner = void (*)(Describe, ScriptClasses&, ScriptClass&);

    ScriptExport(const char* name, const std::type_info* type, Describe describe, Runner run);
    static std::vector<ScriptExport>& List();

    const char* mName;
    const std::type_info* mType;
    Describe mDescribe;
    Runner mRun;
};

}  // namespace Quillory

/// Begins the list of what scripts reach in a class; stands in the class's own .cpp:
/// `SCRIPT_CLASS(Door) { exports.Function<&Door::Open>(); }`. "Door::Lock" becomes `Door.Lock`.
#define SCRIPT_CLASS(Class) QUILLORY_SCRIPT_EXPORT(#Class, ::Quillory::ScriptClassExports<Class>, __COUNTER__)

/// The same for a table of functions. A table may have many such lists, one beside each group of functions.
#define SCRIPT_TABLE(Name) QUILLORY_SCRIPT_EXPORT(#Name, ::Quillory::ScriptTableExports, __COUNTER__)

#define QUILLORY_SCRIPT_EXPORT(name, Exports, line) QUILLORY_SCRIPT_EXPORT_AT(name, Exports, line)
#define QUILLORY_SCRIPT_EXPORT_AT(name, Exports, line)                                             \
    static void DescribeForScripts##line(Exports& exports);                                        \
    static const ::Quillory::ScriptExport kScriptExport##line(name, &DescribeForScripts##line);    \
    static void DescribeForScripts##line([[maybe_unused]] Exports& exports)
