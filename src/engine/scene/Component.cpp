#include "engine/scene/Component.h"

#include "engine/scene/PostponeAwake.h"
#include "engine/scene/SceneState.h"
#include "engine/time/Time.h"

namespace Quillory {

Transform& Component::GetTransform() const {
    return mObject->GetTransform();
}

bool Component::IsActiveAndEnabled() const {
    return mEnabled && Alive() && mObject->ActiveInHierarchy();
}

void Component::SetEnabled(bool enabled) {
    mEnabled = enabled;
    UpdateRunning();
}

void Component::Invoke(std::string_view method, float seconds) {
    SceneState::Get().delayedCalls.Add({this, std::string(method), Time::Now() + seconds, Time::FrameCount()});
}

void Component::CancelInvoke(std::string_view method) {
    SceneState::Get().delayedCalls.RemoveAll([&](const DelayedCall& call) { return call.Is(this, method); });
}

bool Component::IsInvoking(std::string_view method) const {
    return SceneState::Get().delayedCalls.Find([&](const DelayedCall& call) { return call.Is(this, method); });
}

void Component::UpdateRunning() {
    const bool running = mAwake && IsActiveAndEnabled();
    if (running == mRunning) return;
    mRunning = running;
    if (!running) return CallGuarded(typeid(*this), "OnDisable", [this] { OnDisable(); });

    if (!mStarted && !mWaitsForStart) {
        mWaitsForStart = true;
        SceneState::Get().waitForStart.push_back(this);
    }
    CallGuarded(typeid(*this), "OnEnable", [this] { OnEnable(); });
}

PostponeAwake::PostponeAwake() {
    ++SceneState::Get().awakeDeferrals;
}

PostponeAwake::~PostponeAwake() {
    SceneState& state = SceneState::Get();
    if (--state.awakeDeferrals > 0) return;
    std::vector<Ref<Component>> waiting(state.waitForAwake.begin(), state.waitForAwake.end());
    state.waitForAwake.clear();
    for (const Ref<Component>& component : waiting) {
        if (component) SceneObject::Wake(*component);
    }
}

}  // namespace Quillory
