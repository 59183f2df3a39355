/*
 * Runs actions side by side and calls callbacks after a delay. A group hands its target and the
 * time of each step on to its children, but decides by its own elapsed time when it has ended.
 */
#include "ui/framework/tweens/FlowActions.h"

namespace Quillory {

CCSpawn::CCSpawn(std::vector<std::shared_ptr<CCAction>> actions) : actionList(std::move(actions)) {
    // Children lasting 1 and 3 seconds give a group of 3 seconds. The entries must not be null.
    for (const auto& action : actionList) mDuration = std::max(mDuration, action->Duration());
}

std::shared_ptr<CCSpawn> CCSpawn::Create(std::vector<std::shared_ptr<CCAction>> actions) {
    return std::make_shared<CCSpawn>(std::move(actions));
}

void CCSpawn::SetTarget(Transform* target) {
    Rewind(target);
    for (const auto& action : actionList) action->SetTarget(target);
}

void CCSpawn::Step(float dt) {
    // While the group is paused, its children get no time either.
    if (mIsPause) return;
    mElapsed += dt;
    for (const auto& action : actionList) {
        if (!action->IsEnd()) action->Step(dt);
    }
    // Checked after the children have been stepped, so that they still receive the time of the
    // group's last step.
    if (mElapsed >= mDuration) mIsEnd = true;
}

std::shared_ptr<CCDelay> CCDelay::Create(OwnedDelegate<void()> action, float time) {
    auto delay = std::make_shared<CCDelay>(time);
    delay->MyAction = std::move(action);
    return delay;
}

void CCDelay::SetHandle(OnAction action, std::vector<std::any> parameters) {
    MyOnAction = std::move(action);
    Params = std::move(parameters);
}

void CCDelay::EndRun() {
    MyAction();
    MyOnAction(GetTarget(), Params);
}

}  // namespace Quillory
