#pragma once

#include <coroutine>
#include <memory>

#include "engine/base/Delegate.h"

namespace Quillory {

struct RoutineState;

/// A started routine, compared by identity. Holding it keeps nothing running.
class RoutineHandle {
public:
    RoutineHandle() = default;
    RoutineHandle(std::nullptr_t) {}
    explicit RoutineHandle(std::shared_ptr<RoutineState> state) : mState(std::move(state)) {}

    explicit operator bool() const { return mState != nullptr; }
    /// False once the routine has ended, failed or been stopped.
    bool Running() const;
    bool operator==(const RoutineHandle&) const = default;

    const std::shared_ptr<RoutineState>& State() const { return mState; }

private:
    std::shared_ptr<RoutineState> mState;
};

/// Something that a routine waits for; asked once a frame.
class RoutineStep {
public:
    virtual ~RoutineStep() = default;
    virtual bool Done() = 0;
};

/// Waits of a routine: `co_await NextFrame{}`. A `RoutineHandle` can be awaited too, and goes on in the frame in which
/// that routine ends. If that failed or was stopped, the waiting one never goes on and ends there.
struct NextFrame {};
struct EndOfFrame {};
/// Goes on at the end of the next fixed step, or of this one when it has not come to its routines yet.
struct FixedStep {};
struct Seconds {
    float scaledTime;
};
// These two have constructors because g++ 12 destroys an aggregate twice that is made in a `co_await`.
struct Until {
    explicit Until(Delegate<bool()> condition) : test(std::move(condition)) {}
    Delegate<bool()> test;
};
/// The step stays alive as long as the wait.
struct UntilDone {
    explicit UntilDone(std::shared_ptr<RoutineStep> awaited) : step(std::move(awaited)) {}
    std::shared_ptr<RoutineStep> step;
};

/// The body of a routine: a function that returns this and takes its parameters by value. It runs once a component
/// starts it, up to its first wait within the start. A method of a `Tracked` class is not resumed once its object is
/// gone, whichever component runs it.
class Routine {
public:
    struct promise_type;
    using Body = std::coroutine_handle<promise_type>;

    explicit Routine(Body body) : mBody(body) {}
    Routine(Routine&& other) noexcept : mBody(std::exchange(other.mBody, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(mBody, other.mBody);
        return *this;
    }
    ~Routine();

    explicit operator bool() const { return mBody != nullptr; }
    Body Release() { return std::exchange(mBody, nullptr); }

private:
    Body mBody;
};

struct Routine::promise_type {
    promise_type() = default;
    // g++ 12 hands over the object of a method in a form that only this way of taking it matches.
    template <class Object, class... Parameters>
        requires requires(const Object& tracked) { tracked.Tracked::GetLife(); }
    promise_type(const Object& object, Parameters&&...) : objectLife(object.GetLife()) {}

    bool ObjectGone() const { return objectLife != Life() && !objectLife.Alive(); }

    RoutineState* state = nullptr;
    Life objectLife;

    Routine get_return_object() { return Routine(Body::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception();

    struct Wait {
        bool ready;
        bool await_ready() const noexcept { return ready; }
        void await_suspend(std::coroutine_handle<>) const noexcept {}
        void await_resume() const noexcept {}
    };
    Wait await_transform(NextFrame);
    Wait await_transform(EndOfFrame);
    Wait await_transform(FixedStep);
    Wait await_transform(Seconds wait);
    Wait await_transform(Until wait);
    Wait await_transform(UntilDone wait);
    Wait await_transform(const RoutineHandle& other);
};

}  // namespace Quillory
