/*
 * Keeps a list of running actions and advances it once per engine frame. `CCExtension::RunAction`
 * appends an action through `Instance`, which also enables a `CCUpdate` component on a shared host
 * object; that component then calls `Update`. A stopped action stays in the list until the sweep
 * at the end of `Update` removes it. Manager and coroutine controller are both reached through the
 * `ActionHosts` runtime state, and disabling the component stops all actions and drops the
 * manager.
 */
#include "ui/framework/tweens/CCActionMgr.h"

#include "engine/base/CallGuarded.h"
#include "engine/base/Runtime.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

struct ActionHosts {
    /// Shared, so that an action can shut down the manager during an update.
    std::shared_ptr<CCActionMgr> manager;
    Ref<CCCoroutineController> routines;
};

// Looks the host up by name first, so that the update component and the coroutine controller share
// one object.
SceneObject& ActionHostObject() {
    if (SceneObject* existing = SceneObject::Find("CCGameObject")) return *existing;
    SceneObject& host = SceneObject::Create("CCGameObject");
    host.DontDestroyOnLoad();
    return host;
}

class CCUpdate final : public Component {
    void Update() override {
        if (const auto manager = Runtime::State<ActionHosts>().manager) manager->Update();
    }
    void OnDisable() override { CCActionMgr::UnActionMgr(); }
};

class CCDelayEditor final : public Component {};

}  // namespace

CCActionMgr& CCActionMgr::Instance() {
    auto& manager = Runtime::State<ActionHosts>().manager;
    if (!manager) {
        ActionHostObject().GetOrAddComponent<CCUpdate>().SetEnabled(true);
        manager = std::make_shared<CCActionMgr>();
    }
    return *manager;
}

void CCActionMgr::UnActionMgr() {
    // Clears the state before stopping anything: an action started from within `Stop` goes to a
    // new manager and can't grow the list that is being iterated.
    const auto manager = std::exchange(Runtime::State<ActionHosts>().manager, nullptr);
    if (!manager) return;
    for (const auto& action : manager->actionList) action->Stop();
}

void CCActionMgr::Update() {
    const float dt = Time::DeltaTime();
    size_t next = 0;
    for (int round = 0; round < 2; ++round) {
        // `next` carries over between the rounds, and `end` is fixed for each. If one of 3 actions
        // starts a fourth, and that one a fifth, round 0 steps indices 0 to 2, round 1 steps index
        // 3, and index 4 waits. Indices stay valid when a new action makes the vector reallocate;
        // iterators wouldn't.
        for (const size_t end = actionList.size(); next < end; ++next) Step(*actionList[next], dt);
    }
    std::erase_if(actionList, [](const auto& action) { return action->IsEnd(); });
}

// Advances an action by one frame. Stops it if it throws an exception, or if its target was destroyed.
void CCActionMgr::Step(CCAction& action, float dt) const {
    if (action.IsEnd()) return;
    // `CallGuarded` logs exceptions and returns normally, so set this flag last.
    bool hasSucceeded = false;
    CallGuarded(typeid(action), "Step", [&] {
        const bool wasTargetDestroyed = !action.GetTarget();
        if (wasTargetDestroyed) return;
        // This is the manager's scale: a `dt` of 0.02 with a `TimeScale` of 0.5 passes 0.01. The
        // action's own `TimeScale` is a separate field.
        action.Step(action.isTimeScale ? dt * TimeScale : dt);
        hasSucceeded = true;
    });
    if (!hasSucceeded) action.Stop();
}

void CCActionMgr::AddAction(Transform& target, std::shared_ptr<CCAction> action) {
    action->AssignTarget(&target);
    action->mAffectedByStopAll = true;
    actionList.push_back(std::move(action));
}

void CCActionMgr::StopAllAction(const Transform& target) {
    for (const auto& action : actionList) {
        if (action->mAffectedByStopAll && action->GetTarget() == &target) action->Stop();
    }
}

void CCActionMgr::SetTimeScale(const Transform* exclude, float scale) {
    for (const auto& action : actionList) {
        if (!exclude || action->GetTarget() != exclude) action->TimeScale = scale;
    }
}

void CCActionMgr::SetPartScale(std::span<Transform* const> targets, float scale) {
    for (const Transform* target : targets) {
        // Ended actions can still be listed until the next sweep, so they are skipped.
        const auto first = std::ranges::find_if(
            actionList, [&](const auto& action) { return action->GetTarget() == target && !action->IsEnd(); });
        if (first != actionList.end()) (*first)->TimeScale = scale;
    }
}

CCCoroutineController& CCCoroutineController::Instance() {
    auto& routines = Runtime::State<ActionHosts>().routines;
    if (!routines) routines = &ActionHostObject().AddComponent<CCCoroutineController>();
    return *routines;
}

void CCExtension::RunAction(Transform& target, std::shared_ptr<CCAction> action) {
    action->SetTarget(&target);
    CCActionMgr::Instance().AddAction(target, std::move(action));
}

void CCExtension::StopAllAction(const Transform& target) {
    // Reads the state directly, because `Instance` would create a manager just to stop nothing.
    if (const auto& manager = Runtime::State<ActionHosts>().manager) manager->StopAllAction(target);
}

void CCExtension::SetGlobalTimeScale(float scale) {
    // The manager stores this value, so it also reaches actions started later, until `UnActionMgr`
    // discards the manager.
    CCActionMgr::Instance().SetGlobalTimeScale(scale);
}

void CCExtension::SetTimeScaleAll(const Transform&, float scale) {
    CCActionMgr::Instance().SetTimeScale(scale);
}

void CCExtension::SetTimeScale(const Transform& exclude, float scale) {
    CCActionMgr::Instance().SetTimeScale(&exclude, scale);
}

void CCExtension::SetPartScale(const Transform&, std::span<Transform* const> targets, float scale) {
    CCActionMgr::Instance().SetPartScale(targets, scale);
}

REGISTER_COMPONENT(CCDelayEditor)

}  // namespace Quillory
