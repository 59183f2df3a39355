#pragma once

#include <span>
#include <vector>

#include "engine/scene/Component.h"
#include "ui/framework/tweens/CCAction.h"

namespace Quillory {

/// Steps the running actions once a frame, in the order of their starts.
class CCActionMgr {
public:
    /// The manager, made when first needed, with its host object.
    static CCActionMgr& Instance();
    /// Stops every action; the next `Instance` is a new manager.
    static void UnActionMgr();

    /// What the actions of this update start has its first step too; what those start in turn waits for the next.
    /// An action whose target is gone is dropped, and so is one that throws.
    void Update();
    void AddAction(Transform& target, std::shared_ptr<CCAction> action);
    void StopAllAction(const Transform& target);

    void SetGlobalTimeScale(float scale) { TimeScale = scale; }
    void SetTimeScale(float scale) { SetTimeScale(nullptr, scale); }
    void SetTimeScale(const Transform* exclude, float scale);
    /// Sets the time scale of the first running action of each target.
    void SetPartScale(std::span<Transform* const> targets, float scale);

    /// The time scale of the actions with `isTimeScale`.
    float TimeScale = 1;

private:
    void Step(CCAction& action, float dt) const;

    std::vector<std::shared_ptr<CCAction>> actionList;
};

/// Runs the routines of actions.
class CCCoroutineController final : public Component {
public:
    static CCCoroutineController& Instance();
};

namespace CCExtension {

/// How every action is started.
void RunAction(Transform& target, std::shared_ptr<CCAction> action);
void StopAllAction(const Transform& target);
void SetGlobalTimeScale(float scale);
void SetTimeScaleAll(const Transform&, float scale);
/// Sets the time scale of all actions but those of this transform.
void SetTimeScale(const Transform& exclude, float scale);
void SetPartScale(const Transform&, std::span<Transform* const> targets, float scale);

}  // namespace CCExtension

}  // namespace Quillory
