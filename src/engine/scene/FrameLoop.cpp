#include "engine/scene/FrameLoop.h"

#include "engine/files/Preferences.h"
#include "engine/scene/RoutineRunner.h"
#include "engine/scene/SceneState.h"
#include "engine/time/TimeState.h"

namespace Quillory {

namespace {

template <class... Arguments>
void CallAll(StableList<Delegate<void(Arguments...)>>& list, const char* what, Arguments... arguments) {
    list.Walk(Additions::Wait, [&](const Delegate<void(Arguments...)>& call) {
        if (!call.Alive()) return;
        Guarded(typeid(FrameLoop), what, [&] { call(arguments...); });
    });
}

void BeginFrame(TimeState& time, float length) {
    ++time.frame;
    time.unscaledDelta = length;
    time.delta = std::min(length, time.longest) * time.scale;
    time.unscaledNow += length;
    time.now += time.delta;
}

}  // namespace

void FrameLoop::StartNew() {
    SceneState& state = SceneState::Get();
    std::vector<Component*> started;
    for (Component* component : std::exchange(state.waitForStart, {})) {
        component->mWaitsForStart = false;
        if (!component->mRunning) continue;
        component->mStarted = true;
        started.push_back(component);
        Guarded(typeid(*component), "Start", [&] { component->Start(); });
    }
    if (started.empty()) return;
    for (auto& phase : state.phases) {
        phase.insert(phase.end(), started.begin(), started.end());
        const auto byAge = [](const Component* a, const Component* b) { return a->mSerial < b->mSerial; };
        if (!std::is_sorted(phase.begin(), phase.end(), byAge)) std::sort(phase.begin(), phase.end(), byAge);
    }
}

template <FramePhase Phase>
void FrameLoop::Call(const char* name) {
    constexpr int kIndex = static_cast<int>(Phase);
    for (Component* component : SceneState::Get().phases[kIndex]) {
        if (!component->mRunning || component->mSkips[kIndex]) continue;
        Guarded(typeid(*component), name, [component] {
            if constexpr (Phase == FramePhase::Fixed) component->FixedUpdate();
            if constexpr (Phase == FramePhase::Frame) component->Update();
            if constexpr (Phase == FramePhase::Late) component->LateUpdate();
        });
    }
}

void FrameLoop::RunFixedSteps() {
    TimeState& time = TimeState::Get();
    while (time.fixedNow + time.fixedStep <= time.now) {
        time.fixedNow += time.fixedStep;
        time.inFixedStep = true;
        Call<FramePhase::Fixed>("FixedUpdate");
        CallAll(SceneState::Get().physics, "physics", time.fixedStep);
        time.inFixedStep = false;
    }
}

void FrameLoop::DestroyDoomed() {
    SceneState& state = SceneState::Get();
    // What destruction hooks doom goes in the same frame.
    while (!state.doomedObjects.empty() || !state.doomedComponents.empty()) {
        for (const auto& component : std::exchange(state.doomedComponents, {})) {
            if (component) SceneObject::DestroyImmediate(*component);
        }
        for (const auto& object : std::exchange(state.doomedObjects, {})) {
            if (object) object->DestroyImmediate();
        }
    }
    Bury();
}

void FrameLoop::Bury() {
    SceneState& state = SceneState::Get();
    const auto gone = [](const Component* component) { return !component->Alive(); };
    // A destructor may destroy more.
    while (state.phasesChanged || !state.deadObjects.empty() || !state.deadComponents.empty()) {
        state.phasesChanged = false;
        for (int phase = 0; phase < 3; ++phase) {
            std::erase_if(state.phases[phase], [&](const Component* component) {
                return gone(component) || component->mSkips[phase];
            });
        }
        std::erase_if(state.waitForStart, gone);
        std::exchange(state.deadComponents, {}).clear();
        std::exchange(state.deadObjects, {}).clear();
    }
}

void FrameLoop::Poll() {
    Debug::DeliverQueued();
    CallAll(SceneState::Get().polls, "poll");
}

void FrameLoop::RunFrame(float length) {
    BeginFrame(TimeState::Get(), length);
    Poll();
    StartNew();
    RunFixedSteps();
    Call<FramePhase::Frame>("Update");
    RoutineRunner::ResumeFrame();
    Call<FramePhase::Late>("LateUpdate");
    CallAll(SceneState::Get().draws, "drawing");
    RoutineRunner::ResumeFrameEnd();
    DestroyDoomed();
}

std::vector<Ref<Component>> FrameLoop::AllByAge() {
    std::vector<Component*> all;
    for (const SceneObject* root : SceneObject::Roots()) {
        for (Component* component : root->GetComponentsInChildren<Component>(true)) all.push_back(component);
    }
    std::sort(all.begin(), all.end(), [](const Component* a, const Component* b) { return a->mSerial < b->mSerial; });
    return {all.begin(), all.end()};
}

void FrameLoop::Pause(bool paused) {
    for (const auto& component : AllByAge()) {
        if (component && component->Object().ActiveInHierarchy()) {
            Guarded(typeid(*component), "OnApplicationPause", [&] { component->OnApplicationPause(paused); });
        }
    }
    // A device may end a paused program without another word.
    if (paused) Preferences::Save();
}

void FrameLoop::Quit() {
    if (std::exchange(SceneState::Get().quitTold, true)) return;
    for (const auto& component : AllByAge()) {
        if (component && component->Object().ActiveInHierarchy()) {
            Guarded(typeid(*component), "OnApplicationQuit", [&] { component->OnApplicationQuit(); });
        }
    }
    Preferences::Save();
}

void FrameLoop::Shutdown() {
    SceneState& state = SceneState::Get();
    while (!state.roots.empty()) state.roots.back()->Object().DestroyImmediate();
    DestroyDoomed();
}

void FrameLoop::OnPhysics(const Delegate<void(float)>& step) {
    SceneState::Get().physics.Add(step);
}

void FrameLoop::OnDraw(const Delegate<void()>& draw) {
    SceneState::Get().draws.Add(draw);
}

void FrameLoop::OnPoll(const Delegate<void()>& poll) {
    SceneState::Get().polls.Add(poll);
}

}  // namespace Quillory
