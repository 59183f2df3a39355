#pragma once

#include "core/lua/binding/ScriptContainers.h"
#include "core/lua/binding/ScriptEnum.h"
#include "core/lua/binding/ScriptMath.h"
#include "core/lua/binding/ScriptObject.h"
#include "engine/base/Ref.h"

namespace Quillory {

/// Pushes an object's handle. While a script still has the handle, further calls push the same handle.
void PushObject(ScriptStack stack, const ScriptObject& object);
/// Returns the object whose handle is at this position; null for other values.
const ScriptObject* ObjectAt(ScriptStack stack, int position);

/// Rates how well the value at this position fits a parameter of the given class. An object of exactly this class fits
/// best, and each inheritance step makes the fit worse. Nil also fits.
Fit ObjectFits(ScriptStack stack, int position, const std::type_info& type, bool writable);
/// Rates a value in the same way as `ObjectFits`, but for a parameter that can't be null: nil and destroyed objects
/// don't fit.
Fit NeededObjectFits(ScriptStack stack, int position, const std::type_info& type, bool writable);
/// Returns the object at this position, converted to the given class. Throws `Error` for other values.
void* NeedObject(ScriptStack stack, int position, const std::type_info& type, bool writable);
/// Returns the object at this position, converted to the given class. Null for nil and for a destroyed object. Also
/// null if a `RectTransform` is expected, but the script passes the `Transform` of an object without one. Throws
/// `Error` for other values.
void* ReadObject(ScriptStack stack, int position, const std::type_info& type, bool writable);
[[noreturn]] void ThrowNotShared(const std::type_info& type);

/// Objects that are passed by value: scripts receive their own copy.
template <class T>
struct ScriptType {
    static_assert(std::is_class_v<T>, "this type can't be passed to scripts");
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
        object ? PushObject(stack, ScriptObject(object)) : stack.PushNil();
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
        object ? PushObject(stack, ScriptObject(object)) : stack.PushNil();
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

/// Pushes a value that native code owns: as a handle if its class allows this, otherwise as a copy.
template <class T>
void PushValue(ScriptStack stack, const T& value) {
    if constexpr (ScriptClassType<T> && PassedByAddress<T>) {
        PushObject(stack, ScriptObject(&value));
    } else {
        ScriptType<std::decay_t<const T>>::Push(stack, value);
    }
}

}  // namespace Quillory
