#include "engine/scene/Routine.h"

#include "engine/scene/RoutineRunner.h"
#include "engine/scene/SceneState.h"
#include "engine/time/Time.h"

namespace Quillory {

/// A started routine and what it is waiting for.
struct RoutineState {
    /// What a routine waits for.
    enum class Wait {
        /// The next frame, or the first one after `wakeTime`.
        Frame,
        FrameEnd,
        FixedStep,
        /// `test` or `operation`, which are checked in each frame.
        Condition,
        /// The end of another routine.
        Routine,
    };
    /// A routine is `Broken` if it was stopped, or has thrown an exception.
    enum class Phase { Running, Finished, Broken };

    ~RoutineState() {
        if (body) body.destroy();
    }

    /// Sets the final phase and removes the routine from its component's list.
    void End(Phase end) {
        phase = end;
        // `link` is the pointer that refers to this routine: either the start of the list, or `previous` of another
        // one.
        RoutineState** link = &owner->mRoutines;
        while (*link && *link != this) link = &(*link)->previous;
        if (*link) *link = previous;
    }

    /// The coroutine with its local variables. Null once it has ended.
    Routine::Body body;
    /// The component that started the routine.
    Component* owner = nullptr;
    Phase phase = Phase::Running;
    /// Whether the code of the coroutine is running at the moment. It can't be destroyed until it returns.
    bool executing = false;

    Wait wait = Wait::Frame;
    /// The frame in which the routine started to wait.
    uint64_t waitingSince = 0;
    /// For `Wait::Frame`: the earliest time at which the routine resumes.
    double wakeTime = 0;
    // For `Wait::Condition`, one of these is set.
    Delegate<bool()> test;
    std::shared_ptr<AsyncOperation> operation;
    /// Routines that wait for the end of this one.
    std::vector<std::weak_ptr<RoutineState>> waiters;
    std::weak_ptr<RoutineState> weakSelf;
    /// The routine that the same component started before this one.
    RoutineState* previous = nullptr;
};

namespace {

using State = std::shared_ptr<RoutineState>;

struct Routines {
    /// Keeps the routines alive until they end. Those that have ended are removed by `ResumeAll`.
    std::vector<State> running;
};

/// Stops the routine, and all routines that wait for it.
void Cancel(const State& state);

/// Destroys the coroutine. Also cancels the routines that wait for it, which would otherwise wait forever.
void DestroyAndCancelWaiters(RoutineState& state) {
    if (state.body) std::exchange(state.body, nullptr).destroy();
    for (const auto& waiter : std::exchange(state.waiters, {})) {
        if (const State next = waiter.lock()) Cancel(next);
    }
}

void Cancel(const State& state) {
    if (state->phase != RoutineState::Phase::Running) return;
    state->End(RoutineState::Phase::Broken);
    // If the routine has stopped itself, `Resume` destroys the coroutine as soon as it returns.
    if (!state->executing) DestroyAndCancelWaiters(*state);
}

/// Runs the routine until its next `co_await`, or until it ends. Also resumes the routines that wait for its end. Does
/// nothing if the routine has ended, or if its own code is running at the moment.
void Resume(const State& state) {
    if (state->phase != RoutineState::Phase::Running || state->executing) return;
    if (state->body.promise().ObjectGone()) return Cancel(state);

    state->executing = true;
    state->body.resume();
    state->executing = false;

    // The routine was stopped by its own code, or has thrown an exception. It couldn't be destroyed while it was
    // running.
    if (state->phase != RoutineState::Phase::Running) return DestroyAndCancelWaiters(*state);
    const bool waitsAgain = !state->body.done();
    if (waitsAgain) return;

    // The code has reached its end. Destroy the local variables. Their destructors may still stop the routine, which
    // then counts as cancelled.
    std::exchange(state->body, nullptr).destroy();
    if (state->phase != RoutineState::Phase::Running) return;

    state->End(RoutineState::Phase::Finished);
    for (const auto& waiter : std::exchange(state->waiters, {})) {
        if (const State next = waiter.lock()) Resume(next);
    }
}

/// Returns whether the routine resumes in the part of the frame after `Update`. In the frame in which it started to
/// wait, it never does.
bool IsDue(RoutineState& state) {
    if (state.waitingSince >= Time::FrameCount()) return false;
    if (state.wait == RoutineState::Wait::Frame) return Time::Now() >= state.wakeTime;
    if (state.wait != RoutineState::Wait::Condition) return false;
    return state.operation ? state.operation->Done() : state.test.CallOr(true);
}

/// Resumes all routines for which `due` returns true.
template <class Test>
void ResumeAll(Test&& due) {
    auto& running = Runtime::State<Routines>().running;
    // Routines that are started during the loop are added to the end of the list. Leave them for the next call.
    const size_t end = running.size();
    for (size_t i = 0; i < end; ++i) {
        // Copy the pointer, because the list may grow and move its elements.
        const State state = running[i];
        if (state->phase != RoutineState::Phase::Running || state->executing) continue;

        // `isDue` stays empty if the coroutine's object was destroyed, or if the test has thrown an exception. In both
        // cases, the routine can't continue.
        std::optional<bool> isDue;
        if (!state->body.promise().ObjectGone()) {
            CallGuarded(typeid(*state->owner), "routine", [&] { isDue = due(*state); });
        }
        if (!isDue) Cancel(state);
        else if (*isDue) Resume(state);
    }
    std::erase_if(running, [](const State& state) { return state->phase != RoutineState::Phase::Running; });
}

/// Lets the routine wait. The caller may then set a time, a test or an operation.
void BeginWait(RoutineState& state, RoutineState::Wait wait) {
    state.wait = wait;
    state.waitingSince = Time::FrameCount();
    state.wakeTime = 0;
    state.operation = nullptr;
    state.test = nullptr;
}

}  // namespace

bool RoutineHandle::Running() const {
    return mState && mState->phase == RoutineState::Phase::Running;
}

Routine::~Routine() {
    if (mBody) mBody.destroy();
}

void Routine::promise_type::unhandled_exception() {
    state->End(RoutineState::Phase::Broken);
    // Throw the current exception again, so that it can be caught and logged here.
    try {
        throw;
    } catch (const std::exception& error) {
        Debug::LogException(error, "a routine of " + TypeName(typeid(*state->owner)));
    }
}

Routine::promise_type::Wait Routine::promise_type::await_transform(NextFrame) {
    BeginWait(*state, RoutineState::Wait::Frame);
    return {.ready = false};
}

Routine::promise_type::Wait Routine::promise_type::await_transform(EndOfFrame) {
    BeginWait(*state, RoutineState::Wait::FrameEnd);
    return {.ready = false};
}

Routine::promise_type::Wait Routine::promise_type::await_transform(FixedStep) {
    BeginWait(*state, RoutineState::Wait::FixedStep);
    return {.ready = false};
}

Routine::promise_type::Wait Routine::promise_type::await_transform(Seconds wait) {
    BeginWait(*state, RoutineState::Wait::Frame);
    state->wakeTime = Time::Now() + wait.scaledTime;
    return {.ready = false};
}

Routine::promise_type::Wait Routine::promise_type::await_transform(Until wait) {
    BeginWait(*state, RoutineState::Wait::Condition);
    state->test = std::move(wait.test);
    return {.ready = false};
}

Routine::promise_type::Wait Routine::promise_type::await_transform(UntilDone wait) {
    BeginWait(*state, RoutineState::Wait::Condition);
    state->operation = std::move(wait.operation);
    return {.ready = false};
}

// Called by `co_await other`, which waits for the end of another routine.
Routine::promise_type::Wait Routine::promise_type::await_transform(const RoutineHandle& other) {
    // `StartCoroutine` returns an empty handle if the object isn't active. Waiting for it takes one frame.
    if (!other) return await_transform(NextFrame{});
    if (other.State()->phase == RoutineState::Phase::Finished) return {.ready = true};
    BeginWait(*state, RoutineState::Wait::Routine);
    if (other.Running()) {
        // When the other routine finishes, this one resumes. If the other one is stopped, this one is stopped, too.
        other.State()->waiters.push_back(state->weakSelf);
    } else {
        // The other routine was stopped or has failed, so stop this one, too. It can't be destroyed yet, because its
        // own code is calling this function. `Resume` destroys it as soon as it is suspended.
        state->End(RoutineState::Phase::Broken);
    }
    return {.ready = false};
}

void RoutineRunner::ResumeFixedStep() {
    ResumeAll([](const RoutineState& state) { return state.wait == RoutineState::Wait::FixedStep; });
}

void RoutineRunner::ResumeFrame() {
    ResumeAll(IsDue);
}

void RoutineRunner::ResumeFrameEnd() {
    ResumeAll([](const RoutineState& state) { return state.wait == RoutineState::Wait::FrameEnd; });
}

RoutineHandle Component::StartCoroutine(Routine routine) {
    if (!Alive() || !mObject->ActiveInHierarchy()) return {};
    const auto state = std::make_shared<RoutineState>();
    state->weakSelf = state;
    state->owner = this;
    state->body = routine.Release();
    state->body.promise().state = state.get();

    // Add the routine to the component's list, so that `StopAllCoroutines` finds it. `RoutineState::End` removes it
    // again. This list doesn't own the routine: `Routines` keeps it alive until it ends.
    state->previous = mRoutines;
    mRoutines = state.get();
    Runtime::State<Routines>().running.push_back(state);

    Resume(state);
    return RoutineHandle(state);
}

void Component::StopCoroutine(const RoutineHandle& routine) {
    if (routine) Cancel(routine.State());
}

void Component::StopAllCoroutines() {
    // Start from the first routine each time: destroying the local variables of a routine may start or stop others.
    while (mRoutines) Cancel(mRoutines->weakSelf.lock());
}

}  // namespace Quillory
