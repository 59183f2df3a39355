#pragma once

#include <memory>

#include "core/managers/IManager.h"
#include "engine/base/TypeName.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// True for managers; set it for other classes whose objects stay as long as the game runs, such as the rows of config
/// tables. The rest cross by reference only when they are `Tracked` or held by a shared pointer.
template <class T>
inline constexpr bool kOutlivesScripts = std::is_base_of_v<IManager, T>;

/// An object as scripts hold it: one of the engine, which reads as nothing once it is destroyed, or one that the handle
/// keeps alive.
class ScriptObject {
public:
    ScriptObject() = default;

    template <class T>
    explicit ScriptObject(T* object) : ScriptObject(object, typeid(*object)) {
        using Class = std::remove_const_t<T>;
        static_assert(std::is_base_of_v<Tracked, Class> || kOutlivesScripts<Class>, "nobody can tell when it is gone");
        if constexpr (std::is_base_of_v<Tracked, Class>) {
            Follow(*object);
        } else if constexpr (std::is_polymorphic_v<Class>) {
            if (const auto* component = dynamic_cast<const Component*>(object)) Follow(*component);
        }
    }
    template <class T>
    explicit ScriptObject(const std::shared_ptr<T>& object) : ScriptObject(object.get(), typeid(*object)) {
        mOwner = std::const_pointer_cast<std::remove_const_t<T>>(object);
    }

    /// For one that stays as long as there are scripts.
    template <class T>
    static ScriptObject Lasting(T* object) {
        return ScriptObject(object, typeid(*object));
    }

    /// A member of this object, which lives as long as it does.
    template <class T>
    ScriptObject Part(T* member) const {
        ScriptObject part(member, typeid(*member));
        part.mLife = mLife;
        part.mMortal = mMortal;
        part.mOwner = mOwner;
        part.mConst |= mConst;
        return part;
    }

    /// None when it is gone, of another class, or may only be read and `T` is not const.
    template <class T>
    T* Get() const {
        if (!Alive() || (mConst && !std::is_const_v<T>)) return nullptr;
        if (mType == &typeid(T)) return static_cast<T*>(mObject);
        return static_cast<T*>(Cast(typeid(T)));
    }
    template <class T>
    std::shared_ptr<T> Share() const {
        T* object = mOwner ? Get<T>() : nullptr;
        return object ? std::shared_ptr<T>(mOwner, object) : nullptr;
    }

    /// Whether its class, or an exported one that it comes from, has this name.
    bool Is(std::string_view className) const;

    bool Alive() const { return mObject && (!mMortal || mLife.Alive()); }
    const std::type_info& Type() const { return *mType; }
    const void* Address() const { return mObject; }
    bool operator==(const ScriptObject&) const = default;

private:
    template <class T>
    ScriptObject(T* object, const std::type_info& type)
        : mType(&type), mConst(std::is_const_v<T> && !std::is_base_of_v<Tracked, T>) {
        if constexpr (std::is_polymorphic_v<T>) {
            mObject = const_cast<void*>(dynamic_cast<const void*>(object));
            if (type != typeid(T)) Learn(typeid(T), const_cast<std::remove_const_t<T>*>(object));
        } else {
            mObject = const_cast<std::remove_const_t<T>*>(object);
        }
    }

    void Follow(const Tracked& object) {
        mLife = object.GetLife();
        mMortal = true;
    }

    /// Tells the class table where the part of class `base` lies in objects of this class.
    void Learn(const std::type_info& base, void* part) const;
    void* Cast(const std::type_info& type) const;

    /// The object's own class, and the whole object.
    const std::type_info* mType = nullptr;
    void* mObject = nullptr;
    Life mLife;
    bool mMortal = false;
    bool mConst = false;
    std::shared_ptr<void> mOwner;
};

}  // namespace Quillory
