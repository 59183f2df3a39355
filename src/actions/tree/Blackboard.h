#pragma once

#include <map>
#include <string>
#include <variant>
#include <vector>

#include "engine/content/FieldList.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// A number, a bool, a vector, or a reference to an entity or an action's context.
class BlackboardValue {
public:
    BlackboardValue() = default;
    BlackboardValue(std::nullptr_t) {}
    BlackboardValue(int value) : mValue(value) {}
    BlackboardValue(float value) : mValue(value) {}
    BlackboardValue(bool value) : mValue(value) {}
    BlackboardValue(const Vector3& value) : mValue(value) {}
    template <class T>
    BlackboardValue(T* object)
        : mValue(Reference{&kClass<T>, object, object ? object->GetLifeHandle() : LifeHandle()}) {}
    template <class T>
    BlackboardValue(const Ref<T>& object) : BlackboardValue(object.Get()) {}

    /// Returns the value, or zero if it has another type. If `T` is a class, returns a pointer instead: null if the
    /// value has another type, or the object has been destroyed.
    template <class T>
    auto As() const {
        constexpr bool isPlainValue = std::is_arithmetic_v<T> || std::is_same_v<T, Vector3>;
        if constexpr (isPlainValue) {
            const T* value = std::get_if<T>(&mValue);
            return value ? *value : T{};
        } else {
            const Reference* reference = std::get_if<Reference>(&mValue);
            const bool isValid = reference && reference->type == &kClass<T> && reference->life.Alive();
            return isValid ? static_cast<T*>(reference->object) : nullptr;
        }
    }

private:
    /// The address of this variable identifies the class `T`.
    template <class T>
    static inline char kClass;

    struct Reference {
        /// Address of the `kClass` that belongs to the object's class.
        const char* type;
        void* object;
        LifeHandle life;
    };

    std::variant<std::monostate, int, float, bool, Vector3, Reference> mValue;
};

/// Named variables shared by a tree's nodes.
class BlackboardVariables {
public:
    /// Creates or overwrites a variable.
    void Add(std::string_view name, const BlackboardValue& value);
    /// Changes a variable. Does nothing if the variable doesn't exist.
    void Set(std::string_view name, const BlackboardValue& value);
    /// Returns a variable's value: `Get<int>(name)`, or `Get<GameEntity>(name)` for a pointer. Zero or null if the
    /// variable is missing or has another type.
    template <class T>
    auto Get(std::string_view name) const {
        return Value(name).As<T>();
    }
    bool Has(std::string_view name) const;
    /// Removes a variable. Keeps its memory, so adding the variable again doesn't allocate.
    void Remove(std::string_view name);

private:
    struct Slot {
        std::string name;
        BlackboardValue value;
        bool exists = false;
    };

    const Slot* Find(std::string_view name) const;
    Slot* Find(std::string_view name);
    const BlackboardValue& Value(std::string_view name) const;

    std::vector<Slot> mSlots;
};

/// Holds the variables of the tree on the same object. Object templates declare them, grouped by type.
class Blackboard final : public Component, public BlackboardVariables {
public:
    FIELDS(Blackboard, mInts, mFloats, mBools, mVectors)

private:
    friend class BehaviourTree;

    /// Adds the declared variables that don't exist yet. Only has an effect once: in `Awake`, or when a tree starts on
    /// an inactive object.
    void AddDeclaredVariables();
    void Awake() override;

    std::map<std::string, int> mInts;
    std::map<std::string, float> mFloats;
    std::map<std::string, bool> mBools;
    std::map<std::string, Vector3> mVectors;
    bool mDeclared = false;
};

}  // namespace Quillory
