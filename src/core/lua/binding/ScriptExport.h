#pragma once

#include "core/lua/binding/ScriptTableExports.h"

namespace Quillory {

/// Declares the members of a class that scripts can access. Members of exported base classes are included
/// automatically.
template <class Class>
class ScriptClassExports : public ScriptTableExports {
public:
    explicit ScriptClassExports(ScriptClass& target) : ScriptTableExports(target) {}

    /// Exports a constructor: `Name.New(...)` creates an object that belongs to the script.
    template <class... Parameters>
    ExportedFunction Constructor() {
        return Function<&New<Parameters...>>("New");
    }

    /// Exports a property: a field, a method or lambda that takes the object, or a static variable.
    template <auto kMember>
    void Property(const char* name = nullptr) {
        static constexpr ScriptProperty kProperty = OfObject<kMember>();
        Add(name, __PRETTY_FUNCTION__, kProperty);
    }
    template <auto kGetter, auto kSetter>
    void Property(const char* name) {
        static constexpr ScriptProperty kProperty{
            .owner = &typeid(Class), .get = kScriptCallable<kGetter>, .set = kScriptCallable<kSetter>};
        Add(name, nullptr, kProperty);
    }

    /// Exports a read-only property. `getter` takes the object as its argument.
    void Property(const char* name, const ScriptCallable& getter) {
        Add(name, nullptr, {.owner = &typeid(Class), .get = getter});
    }

    /// When an object of this class is passed to scripts, passes another object instead, such as the `Transform` of a
    /// `RectTransform`. Scripts can use the members of both. `kFind` returns the other object, whose class must call
    /// `AddMembersOf`.
    template <auto kFind>
    void PassAs() {
        SetTwin({.type = &typeid(Twin<kFind>), .find = &FindTwin<kFind>, .replaces = true});
    }
    /// Lets scripts use the members of another object on an object of this class, such as those of a `RectTransform` on
    /// its `Transform`. `kFind` returns the other object, whose class must call `PassAs`.
    template <auto kFind>
    void AddMembersOf() {
        SetTwin({.type = &typeid(Twin<kFind>), .find = &FindTwin<kFind>, .replaces = false});
    }

private:
    /// The class of the object that `kFind` returns.
    template <auto kFind>
    using Twin = std::remove_cvref_t<std::remove_pointer_t<std::invoke_result_t<decltype(kFind), Class&>>>;

    template <auto kFind>
    static ScriptObject FindTwin(void* object) {
        auto&& found = CallOn<kFind>(*static_cast<Class*>(object));
        if constexpr (std::is_class_v<std::remove_reference_t<decltype(found)>>) {
            return ScriptObject(&found);
        } else {
            return found ? ScriptObject(found) : ScriptObject();
        }
    }

    template <class... Parameters>
    static std::shared_ptr<Class> New(Parameters... parameters) {
        return std::make_shared<Class>(static_cast<Parameters&&>(parameters)...);
    }

    /// Calls a method of the object, or a function that takes the object.
    template <auto kFunction>
    static decltype(auto) CallOn(Class& object) {
        if constexpr (std::is_member_function_pointer_v<decltype(kFunction)>) {
            return (object.*kFunction)();
        } else {
            return kFunction(object);
        }
    }

    /// Describes a property from the argument of `Property`.
    template <auto kMember>
    static consteval ScriptProperty OfObject() {
        using Member = decltype(kMember);
        constexpr bool kIsField = std::is_member_object_pointer_v<Member>;
        // True for a method such as `&Door::Width`, and for a lambda such as `[](Door& door) { ... }`.
        constexpr bool kTakesObject = std::is_member_pointer_v<Member> || requires(Class& object) { kMember(object); };
        if constexpr (kIsField) {
            // `locate` returns the address of the field in an object, and `accessor` reads and writes it there.
            return {.owner = &typeid(Class),
                    .accessor = &kScriptAccessor<std::remove_reference_t<decltype(std::declval<Class&>().*kMember)>>,
                    .locate = [](void* object) -> const void* { return &(static_cast<Class*>(object)->*kMember); }};
        } else if constexpr (!kTakesObject) {
            return OfStatic<kMember>();
        } else if constexpr (kIsVariable<std::invoke_result_t<Member, Class&>>) {
            // A method or function that returns a reference to a variable.
            return {
                .owner = &typeid(Class),
                .accessor = &kScriptAccessor<std::remove_reference_t<std::invoke_result_t<Member, Class&>>>,
                .locate = [](void* object) -> const void* { return &CallOn<kMember>(*static_cast<Class*>(object)); }};
        } else {
            // A method or function that returns a value.
            return {.owner = &typeid(Class), .get = kScriptCallable<kMember>};
        }
    }
};

/// Registers a class or a function table for scripts. Don't create it directly: use the macros `SCRIPT_CLASS` and
/// `SCRIPT_TABLE`.
struct ScriptExport {
    ScriptExport(const char* name, const std::type_info* type, void (*describe)(ScriptClass&));
    static std::vector<ScriptExport>& All();

    const char* name;
    /// The exported class; null for a function table.
    const std::type_info* type;
    void (*describe)(ScriptClass& target);
};

}  // namespace Quillory

/// Exports a class to scripts. Use it in the .cpp file of the class:
/// `SCRIPT_CLASS(Door) { exports.Function<&Door::Open>(); }`. Scripts see "Door::Lock" as `Door.Lock`. A function keeps
/// its C++ name unless another one is given. If several functions have the same name, a script calls the one whose
/// parameters fit its arguments best.
#define SCRIPT_CLASS(Class) \
    QUILLORY_SCRIPT_EXPORT(#Class, &typeid(Class), ::Quillory::ScriptClassExports<Class>, __COUNTER__)

/// Exports functions to scripts, as members of a table. Several files can add to the same table.
#define SCRIPT_TABLE(Name) QUILLORY_SCRIPT_EXPORT(#Name, nullptr, ::Quillory::ScriptTableExports, __COUNTER__)

#define QUILLORY_SCRIPT_EXPORT(name, type, Exports, number) QUILLORY_SCRIPT_EXPORT_AT(name, type, Exports, number)
#define QUILLORY_SCRIPT_EXPORT_AT(name, type, Exports, number)                                                    \
    static void DescribeForScripts##number(Exports& exports);                                                     \
    static const ::Quillory::ScriptExport kScriptExport##number(name, type, [](::Quillory::ScriptClass& target) { \
        Exports exports(target);                                                                                  \
        DescribeForScripts##number(exports);                                                                      \
    });                                                                                                           \
    static void DescribeForScripts##number([[maybe_unused]] Exports& exports)
