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

    /// Creates a delegate that calls a method of the object. If the method has no parameters, the delegate's arguments
    /// are ignored.
    template <auto Method, class Class>
    static Delegate Bind(Class* object) {
        Delegate result;
        result.mTarget = const_cast<std::remove_const_t<Class>*>(object);
        if constexpr (std::is_base_of_v<Tracked, Class>) {
            result.mLife = object->GetLifeHandle();
            result.mExpires = true;
        }
        result.mCall = [](void* target, Arguments... arguments) -> Result {
            auto* bound = static_cast<Class*>(target);
            constexpr bool kTakesArguments = std::is_invocable_v<decltype(Method), Class*, Arguments...>;
            if constexpr (kTakesArguments) return (bound->*Method)(std::forward<Arguments>(arguments)...);
            else return (bound->*Method)();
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

/// `OwnedDelegate` if the class is `Tracked`, otherwise `Delegate`.
template <class Signature, class Class>
using DelegateTo = std::conditional_t<std::is_base_of_v<Tracked, Class>, OwnedDelegate<Signature>, Delegate<Signature>>;

/// `Bind<void(int), &Reload::OnFrame>(this)` returns a delegate with exactly this signature.
template <class Signature, auto Method, class Class>
auto Bind(Class* object) {
    return DelegateTo<Signature, Class>::template Bind<Method>(object);
}

template <class Method>
struct MethodSignature;
template <class Result, class Class, class... Arguments>
struct MethodSignature<Result (Class::*)(Arguments...)> : std::type_identity<Result(Arguments...)> {};
template <class Result, class Class, class... Arguments>
struct MethodSignature<Result (Class::*)(Arguments...) const> : std::type_identity<Result(Arguments...)> {};

/// A delegate with the signature of the method, which also converts to other signatures. See `Bind`.
template <auto Method, class Class>
class BoundMethod : public DelegateTo<typename MethodSignature<decltype(Method)>::type, Class> {
    using Own = DelegateTo<typename MethodSignature<decltype(Method)>::type, Class>;

public:
    explicit BoundMethod(Class* object) : Own(Own::template Bind<Method>(object)), mObject(object) {}

    template <class Signature>
        requires std::is_base_of_v<Tracked, Class>
    operator OwnedDelegate<Signature>() const {
        return OwnedDelegate<Signature>::template Bind<Method>(mObject);
    }

private:
    Class* mObject;
};

/// `Bind<&Reload::OnFrame>(this)` creates a callback from a method. The method may ignore the callback's arguments: if
/// it has no parameters, it fits every callback.
template <auto Method, class Class>
auto Bind(Class* object) {
    return BoundMethod<Method, Class>(object);
}

}  // namespace Quillory
