#pragma once

#include <memory>
#include <string_view>
#include <typeinfo>

#include "core/managers/IManager.h"
#include "engine/base/LifeHandle.h"

namespace Quillory {

/// Whether objects of this class exist until the game ends, so that scripts can safely keep pointers to them. True for
/// managers; specialise it for other classes, such as the rows of config tables. Objects of other classes are only
/// passed by reference if they are `Tracked` or in a shared pointer.
template <class T>
inline constexpr bool kOutlivesScripts = std::is_base_of_v<IManager, T>;

/// A class whose objects can be passed to scripts by address.
template <class T>
concept PassedByAddress = std::is_base_of_v<Tracked, T> || kOutlivesScripts<std::remove_const_t<T>>;

/// A reference to a native object, as held by scripts. It either keeps the object alive, or becomes null when the
/// object is destroyed. Scripts can't change const objects, except for managers and `Tracked` objects.
class ScriptObject {
public:
    ScriptObject();
    ScriptObject(const ScriptObject&);
    ScriptObject& operator=(const ScriptObject&);
    ~ScriptObject();

    template <class T>
    explicit ScriptObject(T* object) : ScriptObject(typeid(*object), CompleteObject(object), kReadOnly<T>) {
        static_assert(PassedByAddress<T>, "scripts couldn't tell whether the object still exists");
        if constexpr (std::is_base_of_v<Tracked, T>) {
            Track(object);
        } else if constexpr (std::is_polymorphic_v<T>) {
            Track(dynamic_cast<const Tracked*>(object));
        }
    }
    template <class T>
    explicit ScriptObject(const std::shared_ptr<T>& object)
        : ScriptObject(typeid(*object), CompleteObject(object.get()), kReadOnly<T>) {
        mOwner = std::const_pointer_cast<std::remove_const_t<T>>(object);
    }

    /// Takes ownership of an object that was created with `new`.
    template <class T>
    static ScriptObject Own(T* created) {
        return Own(typeid(T), created, std::is_const_v<T>, [](void* object) { delete static_cast<T*>(object); });
    }
    /// Returns a reference to a part of this object, which is valid as long as the object exists. For a static
    /// variable, call this on an empty `ScriptObject`.
    template <class T>
    ScriptObject Member(T* member) const {
        return Member(typeid(*member), CompleteObject(member), std::is_const_v<T>);
    }

    /// Returns the object as a T. Null if it has been destroyed, has another class, or is read-only while T is not
    /// const.
    template <class T>
    T* Get() const {
        return static_cast<T*>(Cast(typeid(T), !std::is_const_v<T>));
    }
    void* Cast(const std::type_info& type, bool writable) const;
    /// Returns the other object whose members scripts can use on this one, such as the `RectTransform` of a
    /// `Transform`. Empty if there is none.
    ScriptObject Twin() const;
    template <class T>
    std::shared_ptr<T> Share() const {
        T* object = mOwner ? Get<T>() : nullptr;
        return object ? std::shared_ptr<T>(mOwner, object) : nullptr;
    }
    /// Makes the reference null. Returns the pointer that kept the object alive, so that the caller can release it
    /// later.
    std::shared_ptr<void> Release();

    bool Alive() const { return mObject && (!mTracked || mLife.Alive()); }
    bool ReadOnly() const { return mConst; }
    const std::type_info& Type() const { return *mType; }
    void* Address() const { return mObject; }
    bool operator==(const ScriptObject&) const = default;

private:
    template <class T>
    static constexpr bool kReadOnly =
        std::is_const_v<T> && !std::is_base_of_v<Tracked, T> && !std::is_base_of_v<IManager, T>;

    template <class T>
    static const void* CompleteObject(const T* object) {
        if constexpr (std::is_polymorphic_v<T>) return dynamic_cast<const void*>(object);
        return object;
    }

    ScriptObject(const std::type_info& type, const void* object, bool readOnly);
    static ScriptObject Own(const std::type_info& type, const void* object, bool readOnly, void (*release)(void*));
    ScriptObject Member(const std::type_info& type, const void* member, bool readOnly) const;
    void Track(const Tracked* object);

    /// The most derived class of the object.
    const std::type_info* mType = nullptr;
    /// Address of the complete object.
    void* mObject = nullptr;
    LifeHandle mLife;
    bool mTracked = false;
    bool mConst = false;
    std::shared_ptr<void> mOwner;
};

}  // namespace Quillory
