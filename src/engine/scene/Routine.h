#pragma once

#include <coroutine>
#include <memory>

#include "engine/base/Delegate.h"

namespace Quillory {

struct RoutineState;

/// Refers to a started routine, but doesn't keep it running. Two handles are equal if they refer to the same routine.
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

/// An operation that a routine can wait for with `UntilDone`. `Done` is called once per frame.
class AsyncOperation {
public:
    virtual ~AsyncOperation() = default;
    virtual bool Done() = 0;
};

/// The following types can be awaited in a routine, as in `co_await NextFrame{}`. A routine can also await the
/// `RoutineHandle` of another routine, and resumes in the frame in which that routine ends. If the awaited routine
/// fails or is stopped, the waiting routine is stopped, too.
struct NextFrame {};
struct EndOfFrame {};
/// Resumes at the end of the next fixed step; when awaited in `FixedUpdate`, at the end of the current one.
struct FixedStep {};
struct Seconds {
    float scaledTime;
};
// `Until` and `UntilDone` have constructors because g++ 12 destroys an aggregate twice if it is created in a `co_await`
// expression.
struct Until {
    explicit Until(Delegate<bool()> condition) : test(std::move(condition)) {}
    Delegate<bool()> test;
};
/// Waits until the operation is done, and keeps it alive until then.
struct UntilDone {
    explicit UntilDone(std::shared_ptr<AsyncOperation> awaited) : operation(std::move(awaited)) {}
    std::shared_ptr<AsyncOperation> operation;
};

/// The return type of coroutines that `Component::StartCoroutine` can run. They must take their parameters by value. If
/// a coroutine is a method of a `Tracked` class, it isn't resumed after its object was destroyed, even if another
/// component runs it.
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
    // Used if the coroutine is a method of a `Tracked` class. The first argument is the method's object. With g++ 12,
    // this only works with a template.
    template <class Object, class... Parameters>
        requires requires(const Object& tracked) { tracked.Tracked::GetLifeHandle(); }
    promise_type(const Object& object, Parameters&&...) : objectLife(object.GetLifeHandle()) {}

    bool ObjectGone() const { return objectLife != LifeHandle() && !objectLife.Alive(); }

    RoutineState* state = nullptr;
    LifeHandle objectLife;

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
