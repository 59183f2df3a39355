#pragma once

#include <memory>
#include <type_traits>
#include <utility>

#include "engine/base/LifeHandle.h"

namespace Quillory {

template <class Signature>
class Delegate;

/// A callback: a target object and a method. Use `Bind<&Class::Method>(object)` for a method, and `{owner, lambda}` for
/// a lambda that expires with its owner. A lambda without an owner never expires. Two delegates are equal if they have
/// the same target and method, or if one is a copy of the other.
template <class Result, class... Arguments>
class Delegate<Result(Arguments...)> {
public:
    Delegate() = default;
    Delegate(std::nullptr_t) {}

    /// Creates a delegate that calls a plain function.
    Delegate(Result (*function)(Arguments...)) {
        if (!function) return;
        mTarget = reinterpret_cast<void*>(function);
        mCall = &CallFunction;
    }

    template <class Function>
        requires(!std::is_base_of_v<Delegate, std::decay_t<Function>> && !std::is_pointer_v<std::decay_t<Function>> &&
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

    /// Creates a delegate that expires when `owner` is destroyed. If `owner` is null, the delegate has already expired.
    template <class Function>
        requires std::is_invocable_r_v<Result, std::decay_t<Function>&, Arguments...>
    Delegate(const Tracked* owner, Function&& function) : Delegate(std::forward<Function>(function)) {
        static_assert(!std::is_base_of_v<Delegate, std::decay_t<Function>>, "a delegate keeps its own life");
        if (owner) mLife = owner->GetLifeHandle();
        mExpires = true;
    }

    template <auto Method, class Class>
    static Delegate Bind(Class* object) {
        Delegate result;
        result.mTarget = const_cast<std::remove_const_t<Class>*>(object);
        if constexpr (std::is_base_of_v<Tracked, Class>) {
            result.mLife = object->GetLifeHandle();
            result.mExpires = true;
        }
        result.mCall = [](void* target, Arguments... arguments) -> Result {
            return (static_cast<Class*>(target)->*Method)(std::forward<Arguments>(arguments)...);
        };
        return result;
    }

    /// The delegate keeps the object alive.
    template <auto Method, class Class>
    static Delegate Bind(std::shared_ptr<Class> object) {
        Delegate result = Bind<Method>(object.get());
        result.mOwned = std::move(object);
        return result;
    }

    explicit operator bool() const { return mCall != nullptr; }

    /// Returns false if the target was destroyed. Targets that aren't `Tracked` always count as alive.
    bool Alive() const { return mCall && (!mExpires || mLife.Alive()); }

    /// Calls the target if it is alive. The callback may replace or destroy this delegate.
    void operator()(Arguments... arguments) const
        requires std::is_void_v<Result>
    {
        if (!Alive()) return;
        const std::shared_ptr<void> kept = mOwned;
        mCall(mTarget, std::forward<Arguments>(arguments)...);
    }

    /// Calls the target and returns its result, or returns `fallback` if the target isn't alive.
    template <class Fallback = Result>
        requires(!std::is_void_v<Result>)
    Result CallOr(Fallback&& fallback, Arguments... arguments) const {
        if (!Alive()) return std::forward<Fallback>(fallback);
        const std::shared_ptr<void> kept = mOwned;
        return mCall(mTarget, std::forward<Arguments>(arguments)...);
    }

    /// Calls the target without checking whether it is alive. Check `Alive` first. If the target might destroy or
    /// replace this delegate, call a copy of the delegate instead.
    Result CallUnchecked(Arguments... arguments) const { return mCall(mTarget, std::forward<Arguments>(arguments)...); }

    void* Target() const { return mTarget; }

    friend bool operator==(const Delegate& a, const Delegate& b) {
        return a.mTarget == b.mTarget && a.mCall == b.mCall && a.mLife == b.mLife;
    }

private:
    static Result CallFunction(void* target, Arguments... arguments) {
        return reinterpret_cast<Result (*)(Arguments...)>(target)(std::forward<Arguments>(arguments)...);
    }

    void* mTarget = nullptr;
    Result (*mCall)(void*, Arguments...) = nullptr;
    LifeHandle mLife;
    bool mExpires = false;
    std::shared_ptr<void> mOwned;
};

template <class Signature>
class OwnedDelegate;

/// A delegate that expires with an object or keeps it alive. Use this type to store callbacks. It can't be created from
/// plain functions, lambdas without an owner, or plain pointers to objects that aren't `Tracked`.
template <class Result, class... Arguments>
class OwnedDelegate<Result(Arguments...)> : public Delegate<Result(Arguments...)> {
    using Plain = Delegate<Result(Arguments...)>;

public:
    OwnedDelegate() = default;
    OwnedDelegate(std::nullptr_t) {}

    template <class Function>
        requires std::is_invocable_r_v<Result, std::decay_t<Function>&, Arguments...>
    OwnedDelegate(const Tracked* owner, Function&& function) : Plain(owner, std::forward<Function>(function)) {}

    template <auto Method, class Class>
        requires std::is_base_of_v<Tracked, Class>
    static OwnedDelegate Bind(Class* object) {
        return OwnedDelegate(Plain::template Bind<Method>(object));
    }

    /// The delegate keeps the object alive.
    template <auto Method, class Class>
    static OwnedDelegate Bind(std::shared_ptr<Class> object) {
        return OwnedDelegate(Plain::template Bind<Method>(std::move(object)));
    }

private:
    explicit OwnedDelegate(Plain&& bound) : Plain(std::move(bound)) {}
};

/// `Bind<void(int), &Reload::OnFrame>(this)` returns an `OwnedDelegate` if the class is `Tracked`, otherwise a
/// `Delegate`.
template <class Signature, auto Method, class Class>
auto Bind(Class* object) {
    using Bound = std::conditional_t<std::is_base_of_v<Tracked, Class>, OwnedDelegate<Signature>, Delegate<Signature>>;
    return Bound::template Bind<Method>(object);
}

template <class Method>
struct MethodSignature;
template <class Result, class Class, class... Arguments>
struct MethodSignature<Result (Class::*)(Arguments...)> : std::type_identity<Result(Arguments...)> {};
template <class Result, class Class, class... Arguments>
struct MethodSignature<Result (Class::*)(Arguments...) const> : std::type_identity<Result(Arguments...)> {};

/// `Bind<&Reload::OnFrame>(this)` takes the signature from the method, so that it doesn't have to be specified.
template <auto Method, class Class>
auto Bind(Class* object) {
    return Bind<typename MethodSignature<decltype(Method)>::type, Method>(object);
}

}  // namespace Quillory
