#pragma once

#include <memory>
#include <string_view>
#include <typeinfo>

#include "core/managers/IManager.h"
#include "engine/base/Life.h"

namespace Quillory {

/// True for managers; set it for other classes whose objects stay as long as the game runs, such as the rows of config
/// tables. The rest cross by reference only when they are `Tracked` or held by a shared pointer.
template <class T>
inline constexpr bool kOutlivesScripts = std::is_base_of_v<IManager, T>;

/// A class whose objects scripts may hold by their address.
template <class T>
concept CrossesByAddress = std::is_base_of_v<Tracked, T> || kOutlivesScripts<std::remove_const_t<T>>;

/// An object as scripts hold it: one of the engine, which reads as nothing once it is destroyed, or one that the handle
/// keeps alive. One that was given as const may only be read, unless it is `Tracked` or a manager.
class ScriptObject {
public:
    ScriptObject();
    ScriptObject(const ScriptObject&);
    ScriptObject& operator=(const ScriptObject&);
    ~ScriptObject();

    template <class T>
    explicit ScriptObject(T* object) : ScriptObject(typeid(*object), Whole(object), kReadOnly<T>) {
        static_assert(CrossesByAddress<T>, "nobody can tell when it is gone");
        if constexpr (std::is_base_of_v<Tracked, T>) {
            Follow(object);
        } else if constexpr (std::is_polymorphic_v<T>) {
            Follow(dynamic_cast<const Tracked*>(object));
        }
    }
    template <class T>
    explicit ScriptObject(const std::shared_ptr<T>& object)
        : ScriptObject(typeid(*object), Whole(object.get()), kReadOnly<T>) {
        mOwner = std::const_pointer_cast<std::remove_const_t<T>>(object);
    }

    /// Takes an object that `new` has made.
    template <class T>
    static ScriptObject Own(T* made) {
        return Own(typeid(T), made, std::is_const_v<T>, [](void* object) { delete static_cast<T*>(object); });
    }
    /// A member of this object, which lives as long as it does. Of the empty one: a variable that outlives the scripts.
    template <class T>
    ScriptObject Part(T* member) const {
        return Part(typeid(*member), Whole(member), std::is_const_v<T>);
    }

    /// The object as a T; none when it is gone, of another class, or may only be read and `T` is not const.
    template <class T>
    T* Get() const {
        return static_cast<T*>(Cast(typeid(T), !std::is_const_v<T>));
    }
    void* Cast(const std::type_info& type, bool toChange) const;
    /// The object that is one with this one to scripts; empty when there is none.
    ScriptObject Twin() const;
    template <class T>
    std::shared_ptr<T> Share() const {
        T* object = mOwner ? Get<T>() : nullptr;
        return object ? std::shared_ptr<T>(mOwner, object) : nullptr;
    }
    /// Lets go of the object: from here on it reads as gone. Gives what kept it alive.
    std::shared_ptr<void> Abandon();

    bool Alive() const { return mObject && (!mMortal || mLife.Alive()); }
    bool ReadOnly() const { return mConst; }
    const std::type_info& Type() const { return *mType; }
    void* Address() const { return mObject; }
    bool operator==(const ScriptObject&) const = default;

private:
    template <class T>
    static constexpr bool kReadOnly =
        std::is_const_v<T> && !std::is_base_of_v<Tracked, T> && !std::is_base_of_v<IManager, T>;

    template <class T>
    static const void* Whole(const T* object) {
        if constexpr (std::is_polymorphic_v<T>) return dynamic_cast<const void*>(object);
        return object;
    }

    ScriptObject(const std::type_info& type, const void* whole, bool readOnly);
    static ScriptObject Own(const std::type_info& type, const void* made, bool readOnly, void (*release)(void*));
    ScriptObject Part(const std::type_info& type, const void* member, bool readOnly) const;
    void Follow(const Tracked* object);

    /// The object's own class, and the whole object.
    const std::type_info* mType = nullptr;
    void* mObject = nullptr;
    Life mLife;
    bool mMortal = false;
    bool mConst = false;
    std::shared_ptr<void> mOwner;
};

}  // namespace Quillory
