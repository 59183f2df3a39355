#pragma once

#include "core/lua/binding/ScriptContainers.h"
#include "core/lua/binding/ScriptEnum.h"
#include "core/lua/binding/ScriptMath.h"
#include "core/lua/binding/ScriptObject.h"
#include "engine/base/Ref.h"

namespace Quillory {

/// Pushes the handle of an object: the same value each time, as long as a script holds it.
void PushObject(ScriptStack stack, const ScriptObject& object);
/// The object whose handle lies at that position; none for other values.
const ScriptObject* ObjectAt(ScriptStack stack, int position);

/// How well a value suits where an object of that class is wanted: the nearer its own class, the better.
Fit ObjectFits(ScriptStack stack, int position, const std::type_info& type, bool toChange);
/// As `ObjectFits`, where the object must be there: neither nothing nor one that is gone suits.
Fit NeededObjectFits(ScriptStack stack, int position, const std::type_info& type, bool toChange);
/// The object at that position, as its part of that class; throws for any other value.
void* NeedObject(ScriptStack stack, int position, const std::type_info& type, bool toChange);
/// As `NeedObject`, but none for nothing and for an object that is gone or lacks its twin of that class.
void* ReadObject(ScriptStack stack, int position, const std::type_info& type, bool toChange);
[[noreturn]] void ThrowNotShared(const std::type_info& type);

/// Objects by value: scripts get a copy of their own.
template <class T>
struct ScriptType {
    static_assert(std::is_class_v<T>, "scripts do not know this type");
    using Object = T;

    static void Push(ScriptStack stack, T value) { PushObject(stack, ScriptObject::Own(new T(std::move(value)))); }
    static Fit Fits(ScriptStack stack, int position) { return NeededObjectFits(stack, position, typeid(T), false); }
    static T Read(ScriptStack stack, int position) {
        return *static_cast<const T*>(NeedObject(stack, position, typeid(T), false));
    }
};

template <class T>
concept ScriptClassType = std::is_class_v<T> && requires { typename ScriptType<std::remove_const_t<T>>::Object; };

template <ScriptClassType T>
struct ScriptType<T*> {
    static void Push(ScriptStack stack, T* object) {
        object ? PushObject(stack, ScriptObject(object)) : stack.PushNothing();
    }
    static Fit Fits(ScriptStack stack, int position) {
        return ObjectFits(stack, position, typeid(T), !std::is_const_v<T>);
    }
    static T* Read(ScriptStack stack, int position) {
        return static_cast<T*>(ReadObject(stack, position, typeid(T), !std::is_const_v<T>));
    }
};

template <class T>
struct ScriptType<Ref<T>> : ScriptType<T*> {
    static void Push(ScriptStack stack, const Ref<T>& object) { ScriptType<T*>::Push(stack, object.Get()); }
    static Ref<T> Read(ScriptStack stack, int position) { return ScriptType<T*>::Read(stack, position); }
};

template <class T>
struct ScriptType<std::shared_ptr<T>> : ScriptType<T*> {
    static void Push(ScriptStack stack, const std::shared_ptr<T>& object) {
        object ? PushObject(stack, ScriptObject(object)) : stack.PushNothing();
    }
    static std::shared_ptr<T> Read(ScriptStack stack, int position) {
        if (!ScriptType<T*>::Read(stack, position)) return nullptr;
        std::shared_ptr<T> shared = ObjectAt(stack, position)->template Share<T>();
        if (!shared) ThrowNotShared(typeid(T));
        return shared;
    }
};

template <>
struct ScriptType<ScriptObject> {
    static void Push(ScriptStack stack, const ScriptObject& object);
    static Fit Fits(ScriptStack stack, int position);
    static ScriptObject Read(ScriptStack stack, int position);
};

/// Pushes a value that stays with native code: an object as its handle where its class allows that, else as a copy.
template <class T>
void PushValue(ScriptStack stack, const T& value) {
    if constexpr (ScriptClassType<T> && CrossesByAddress<T>) {
        PushObject(stack, ScriptObject(&value));
    } else {
        ScriptType<std::decay_t<const T>>::Push(stack, value);
    }
}

}  // namespace Quillory
