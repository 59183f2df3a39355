#pragma once

#include <any>
#include <vector>

#include "ui/framework/tweens/CCAction.h"

namespace Quillory {

/// Runs several actions in parallel, and ends when the longest one ends. Never calls `OnComplete`.
class CCSpawn final : public CCAction {
public:
    explicit CCSpawn(std::vector<std::shared_ptr<CCAction>> actions = {});
    static std::shared_ptr<CCSpawn> Create(std::vector<std::shared_ptr<CCAction>> actions);

    void SetTarget(Transform* target) override;
    void Step(float dt) override;

private:
    std::vector<std::shared_ptr<CCAction>> actionList;
};

/// Waits for the given duration, then calls its callbacks.
class CCDelay final : public CCAction {
public:
    using OnAction = OwnedDelegate<void(Transform*, const std::vector<std::any>&)>;

    using CCAction::CCAction;
    static std::shared_ptr<CCDelay> Create(OwnedDelegate<void()> action, float time);

    void SetHandle(OnAction action, std::vector<std::any> parameters);

    /// Called when the time is up, in this order: `MyAction`, `MyOnAction`, `OnComplete`.
    OwnedDelegate<void()> MyAction;
    OnAction MyOnAction;
    std::vector<std::any> Params;

private:
    void EndRun() override;
};

}  // namespace Quillory
