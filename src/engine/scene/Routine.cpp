#include "engine/scene/Routine.h"

#include "engine/scene/RoutineRunner.h"
#include "engine/scene/SceneState.h"
#include "engine/time/Time.h"

namespace Quillory {

/// A started routine and what it is waiting for.
struct RoutineState {
    enum class Wait { Frame, FrameEnd, FixedStep, Step, Routine };
    enum class Phase { Running, Finished, Broken };

    ~RoutineState() {
        if (body) body.destroy();
    }

    /// Sets the final phase and removes the routine from its component's list.
    void End(Phase end) {
        phase = end;
        RoutineState** link = &owner->mRoutines;
        while (*link && *link != this) link = &(*link)->previous;
        if (*link) *link = previous;
    }

    Routine::Body body;
    Component* owner = nullptr;
    Phase phase = Phase::Running;
    bool executing = false;

    Wait wait = Wait::Frame;
    uint64_t waitingSince = 0;
    double wakeTime = 0;
    Delegate<bool()> test;
    std::shared_ptr<AsyncOperation> operation;
    std::vector<std::weak_ptr<RoutineState>> waiters;
    std::weak_ptr<RoutineState> self;
    /// The routine that the same component started before this one.
    RoutineState* previous = nullptr;
};

namespace {

using State = std::shared_ptr<RoutineState>;

struct Routines {
    std::vector<State> running;
};

void Cancel(const State& state);

/// Destroys the coroutine. Also cancels the routines that wait for it, which would otherwise wait forever.
void DestroyBody(RoutineState& state) {
    if (state.body) std::exchange(state.body, nullptr).destroy();
    for (const auto& waiter : std::exchange(state.waiters, {})) {
        if (const State next = waiter.lock()) Cancel(next);
    }
}

void Cancel(const State& state) {
    if (state->phase != RoutineState::Phase::Running) return;
    state->End(RoutineState::Phase::Broken);
    if (!state->executing) DestroyBody(*state);
}

void Resume(const State& state) {
    if (state->phase != RoutineState::Phase::Running || state->executing) return;
    if (state->body.promise().ObjectGone()) return Cancel(state);
    state->executing = true;
    state->body.resume();
    state->executing = false;

    if (state->phase != RoutineState::Phase::Running) return DestroyBody(*state);
    if (!state->body.done()) return;
    std::exchange(state->body, nullptr).destroy();
    if (state->phase != RoutineState::Phase::Running) return;
    state->End(RoutineState::Phase::Finished);
    for (const auto& waiter : std::exchange(state->waiters, {})) {
        if (const State next = waiter.lock()) Resume(next);
    }
}

bool IsDue(RoutineState& state) {
    if (state.waitingSince >= Time::FrameCount()) return false;
    if (state.wait == RoutineState::Wait::Frame) return Time::Now() >= state.wakeTime;
    if (state.wait != RoutineState::Wait::Step) return false;
    return state.operation ? state.operation->Done() : state.test.CallOr(true);
}

template <class Test>
void ResumeAll(Test&& due) {
    auto& running = Runtime::State<Routines>().running;
    const size_t end = running.size();
    for (size_t i = 0; i < end; ++i) {
        const State state = running[i];
        if (state->phase != RoutineState::Phase::Running || state->executing) continue;
        std::optional<bool> isDue;
        if (!state->body.promise().ObjectGone()) {
            CallGuarded(typeid(*state->owner), "routine", [&] { isDue = due(*state); });
        }
        if (!isDue) Cancel(state);
        else if (*isDue) Resume(state);
    }
    std::erase_if(running, [](const State& state) { return state->phase != RoutineState::Phase::Running; });
}

void Begin(RoutineState& state, RoutineState::Wait wait) {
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
    try {
        throw;
    } catch (const std::exception& error) {
        Debug::LogException(error, "a routine of " + TypeName(typeid(*state->owner)));
    }
}

Routine::promise_type::Wait Routine::promise_type::await_transform(NextFrame) {
    Begin(*state, RoutineState::Wait::Frame);
    return {false};
}

Routine::promise_type::Wait Routine::promise_type::await_transform(EndOfFrame) {
    Begin(*state, RoutineState::Wait::FrameEnd);
    return {false};
}

Routine::promise_type::Wait Routine::promise_type::await_transform(FixedStep) {
    Begin(*state, RoutineState::Wait::FixedStep);
    return {false};
}

Routine::promise_type::Wait Routine::promise_type::await_transform(Seconds wait) {
    Begin(*state, RoutineState::Wait::Frame);
    state->wakeTime = Time::Now() + wait.scaledTime;
    return {false};
}

Routine::promise_type::Wait Routine::promise_type::await_transform(Until wait) {
    Begin(*state, RoutineState::Wait::Step);
    state->test = std::move(wait.test);
    return {false};
}

Routine::promise_type::Wait Routine::promise_type::await_transform(UntilDone wait) {
    Begin(*state, RoutineState::Wait::Step);
    state->operation = std::move(wait.operation);
    return {false};
}

Routine::promise_type::Wait Routine::promise_type::await_transform(const RoutineHandle& other) {
    if (!other) return await_transform(NextFrame{});
    if (other.State()->phase == RoutineState::Phase::Finished) return {true};
    Begin(*state, RoutineState::Wait::Routine);
    if (!other.Running()) state->End(RoutineState::Phase::Broken);
    other.State()->waiters.push_back(state->self);
    return {false};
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
    state->self = state;
    state->owner = this;
    state->body = routine.Release();
    state->body.promise().state = state.get();
    state->previous = std::exchange(mRoutines, state.get());
    Runtime::State<Routines>().running.push_back(state);
    Resume(state);
    return RoutineHandle(state);
}

void Component::StopCoroutine(const RoutineHandle& routine) {
    if (routine) Cancel(routine.State());
}

void Component::StopAllCoroutines() {
    // Start from the first routine each time: destroying the local variables of a routine may start or stop others.
    while (mRoutines) Cancel(mRoutines->self.lock());
}

}  // namespace Quillory
