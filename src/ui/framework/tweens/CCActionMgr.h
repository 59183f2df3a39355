#pragma once

#include <span>
#include <vector>

#include "engine/scene/Component.h"
#include "ui/framework/tweens/CCAction.h"

namespace Quillory {

/// Updates the running actions once per frame, in the order in which they were started.
class CCActionMgr {
public:
    /// Returns the manager. The first call creates the manager and its host object.
    static CCActionMgr& Instance();
    /// Stops all actions. The next call of `Instance` creates a new manager.
    static void UnActionMgr();

    /// Advances all actions by one frame, including new actions that they start. Actions started by these new ones wait
    /// for the next frame. Removes actions that throw an exception or whose target was destroyed.
    void Update();
    void AddAction(Transform& target, std::shared_ptr<CCAction> action);
    void StopAllAction(const Transform& target);

    void SetGlobalTimeScale(float scale) { TimeScale = scale; }
    void SetTimeScale(float scale) { SetTimeScale(nullptr, scale); }
    void SetTimeScale(const Transform* exclude, float scale);
    /// Sets the time scale of the first running action of each target.
    void SetPartScale(std::span<Transform* const> targets, float scale);

    /// Time scale of all actions whose `isTimeScale` is true.
    float TimeScale = 1;

private:
    void Step(CCAction& action, float dt) const;

    std::vector<std::shared_ptr<CCAction>> actionList;
};

/// Runs the coroutines of actions.
class CCCoroutineController final : public Component {
public:
    static CCCoroutineController& Instance();
};

namespace CCExtension {

/// Starts an action. All actions must be started through this function.
void RunAction(Transform& target, std::shared_ptr<CCAction> action);
void StopAllAction(const Transform& target);
void SetGlobalTimeScale(float scale);
void SetTimeScaleAll(const Transform&, float scale);
/// Sets the time scale of all actions, except those whose target is `exclude`.
void SetTimeScale(const Transform& exclude, float scale);
void SetPartScale(const Transform&, std::span<Transform* const> targets, float scale);

}  // namespace CCExtension

}  // namespace Quillory
