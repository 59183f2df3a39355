#pragma once

#include <memory>
#include <type_traits>
#include <utility>

#include "engine/base/Life.h"

namespace Quillory {

template <class Signature>
class Delegate;

/// A callback: a target and a method. Two are equal when both are the same. `Bind<&Class::Method>(object)` for
/// methods, `Delegate(function)` for functions and lambdas; a lambda that was copied stays equal to its copies only.
template <class Result, class... Arguments>
class Delegate<Result(Arguments...)> {
public:
    Delegate() = default;
    Delegate(std::nullptr_t) {}

    /// A plain function.
    Delegate(Result (*function)(Arguments...)) {
        if (!function) return;
        mTarget = reinterpret_cast<void*>(function);
        mCall = &CallFunction;
    }

    template <class Function>
        requires(!std::is_same_v<std::decay_t<Function>, Delegate> && !std::is_pointer_v<std::decay_t<Function>> &&
                 std::is_invocable_r_v<Result, std::decay_t<Function>&, Arguments...>)
    Delegate(Function&& function) {
        using Kept = std::decay_t<Function>;
        auto kept = std::make_shared<Kept>(std::forward<Function>(function));
        mTarget = kept.get();
        mOwned = std::move(kept);
        mCall = [](void* target, Arguments... arguments) -> Result {
            return (*static_cast<Kept*>(target))(std::forward<Arguments>(arguments)...);
        };
    }

    template <auto Method, class Class>
    static Delegate Bind(Class* object) {
        Delegate result;
        result.mTarget = const_cast<std::remove_const_t<Class>*>(object);
        if constexpr (std::is_base_of_v<Tracked, Class>) {
            result.mLife = object->GetLife();
            result.mMortal = true;
        }
        result.mCall = [](void* target, Arguments... arguments) -> Result {
            return (static_cast<Class*>(target)->*Method)(std::forward<Arguments>(arguments)...);
        };
        return result;
    }

    /// The callback keeps the object.
    template <auto Method, class Class>
    static Delegate Bind(std::shared_ptr<Class> object) {
        Delegate result = Bind<Method>(object.get());
        result.mOwned = std::move(object);
        return result;
    }

    explicit operator bool() const { return mCall != nullptr; }

    /// False once the target has been destroyed. Targets that nobody tracks count as alive.
    bool Alive() const { return mCall && (!mMortal || mLife.Alive()); }

    /// Call only while `Alive`.
    Result operator()(Arguments... arguments) const { return mCall(mTarget, std::forward<Arguments>(arguments)...); }

    void* Target() const { return mTarget; }
    /// False for a plain function, which belongs to no object.
    bool HasTarget() const { return mCall && mCall != &CallFunction; }

    friend bool operator==(const Delegate& a, const Delegate& b) {
        return a.mTarget == b.mTarget && a.mCall == b.mCall && a.mLife == b.mLife;
    }

private:
    static Result CallFunction(void* target, Arguments... arguments) {
        return reinterpret_cast<Result (*)(Arguments...)>(target)(std::forward<Arguments>(arguments)...);
    }

    void* mTarget = nullptr;
    Result (*mCall)(void*, Arguments...) = nullptr;
    Life mLife;
    bool mMortal = false;
    std::shared_ptr<void> mOwned;
};

/// `Bind<void(int), &Reload::OnFrame>(this)`.
template <class Signature, auto Method, class Class>
Delegate<Signature> Bind(Class* object) {
    return Delegate<Signature>::template Bind<Method>(object);
}

}  // namespace Quillory
