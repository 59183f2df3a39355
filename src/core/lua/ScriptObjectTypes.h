/*
 * Carries C++ objects to scripts and back, whether C++ holds them by value, raw pointer, `Ref` or
 * shared pointer. Pushing wraps the object in a `ScriptObject`; fitting and reading get that
 * handle back with `ObjectAt` and ask it for the wanted class. For pointers, null and nothing
 * stand for each other, and an object destroyed in the meantime reads as null instead of raising
 * an error.
 */
#pragma once

#include "core/lua/ScriptContainers.h"
#include "core/lua/ScriptMath.h"
#include "core/lua/ScriptObject.h"

namespace Quillory {

/// The same object gives the same value as long as a script holds it.
void PushObject(ScriptStack stack, const ScriptObject& object);
/// None for other values.
const ScriptObject* ObjectAt(ScriptStack stack, int position);

template <class T>
Fit ObjectFits(ScriptStack stack, int position) {
    if (stack.IsNothing(position)) return Fit::Converts;
    const ScriptObject* object = ObjectAt(stack, position);
    if (!object) return Fit::No;
    if (object->Type() == typeid(T)) return Fit::Exact;
    // A destroyed object gives no pointer either, but it still converts, because `ReadObject`
    // turns it into null.
    return object->Get<T>() || !object->Alive() ? Fit::Converts : Fit::No;
}

/// None for nothing and for an object that is gone.
template <class T>
T* ReadObject(ScriptStack stack, int position) {
    const ScriptObject* object = ObjectAt(stack, position);
    T* found = object ? object->Get<T>() : nullptr;
    // Tells the reasons for null apart: an absent object is fine, but a wrong class, or a
    // read-only object where `T` isn't const, is an error.
    const bool missing = object ? !object->Alive() : stack.IsNothing(position);
    if (!found && !missing) ThrowWrongKind(stack, position, TypeName<T>().c_str());
    return found;
}

/// Objects by value: scripts get a copy of their own.
template <class T>
struct ScriptType {
    static_assert(std::is_class_v<T>, "scripts do not know this type");
    using Object = T;

    static void Push(ScriptStack stack, T value) {
        PushObject(stack, ScriptObject(std::make_shared<T>(std::move(value))));
    }
    static Fit Fits(ScriptStack stack, int position) {
        // A value can't be null, so nothing is refused, although `ObjectFits` would accept it.
        return stack.IsNothing(position) ? Fit::No : ObjectFits<const T>(stack, position);
    }
    static T Read(ScriptStack stack, int position) {
        // `const T` also admits objects that may only be read, since they are just copied.
        return need(ReadObject<const T>(stack, position), TypeName<T>().c_str());
    }
};

// The class test comes first, so that a type such as int never reaches the assertion in
// `ScriptType`. Specializations without `Object`, such as the one for `ScriptObject`, don't get
// the pointer form below.
template <class T>
concept ScriptClassType = std::is_class_v<T> && requires { typename ScriptType<std::remove_const_t<T>>::Object; };

template <ScriptClassType T>
struct ScriptType<T*> {
    static void Push(ScriptStack stack, T* object) {
        object ? PushObject(stack, ScriptObject(object)) : stack.PushNothing();
    }
    static Fit Fits(ScriptStack stack, int position) { return ObjectFits<T>(stack, position); }
    static T* Read(ScriptStack stack, int position) { return ReadObject<T>(stack, position); }
};

template <class T>
struct ScriptType<Ref<T>> {
    static void Push(ScriptStack stack, const Ref<T>& object) { ScriptType<T*>::Push(stack, object.Get()); }
    static Fit Fits(ScriptStack stack, int position) { return ObjectFits<T>(stack, position); }
    static Ref<T> Read(ScriptStack stack, int position) { return ReadObject<T>(stack, position); }
};

template <class T>
struct ScriptType<std::shared_ptr<T>> {
    static void Push(ScriptStack stack, const std::shared_ptr<T>& object) {
        object ? PushObject(stack, ScriptObject(object)) : stack.PushNothing();
    }
    static Fit Fits(ScriptStack stack, int position) { return ObjectFits<T>(stack, position); }
    static std::shared_ptr<T> Read(ScriptStack stack, int position) {
        if (!ReadObject<T>(stack, position)) return nullptr;
        std::shared_ptr<T> shared = ObjectAt(stack, position)->template Share<T>();
        // The object is alive and of a fitting class here, so the handle only lacks an owner to
        // share.
        if (!shared) throw Error(TypeName<T>() + " belongs to the game");
        return shared;
    }
};

template <>
struct ScriptType<ScriptObject> {
    static void Push(ScriptStack stack, const ScriptObject& object) {
        object.Alive() ? PushObject(stack, object) : stack.PushNothing();
    }
    static Fit Fits(ScriptStack stack, int position) {
        if (stack.IsNothing(position)) return Fit::Converts;
        return ObjectAt(stack, position) ? Fit::Exact : Fit::No;
    }
    static ScriptObject Read(ScriptStack stack, int position) {
        const ScriptObject* object = ObjectAt(stack, position);
        if (!object && !stack.IsNothing(position)) ThrowWrongKind(stack, position, "object");
        // The empty handle has no class, so `Type` must not be called on it.
        return object ? *object : ScriptObject();
    }
};

}  // namespace Quillory
