#pragma once

#include <any>
#include <vector>

#include "ui/framework/tweens/CCAction.h"

namespace Quillory {

/// Runs its members side by side, for as long as the longest. It has no completion of its own.
class CCSpawn final : public CCAction {
public:
    explicit CCSpawn(std::vector<std::shared_ptr<CCAction>> actions = {});
    static std::shared_ptr<CCSpawn> Create(std::vector<std::shared_ptr<CCAction>> actions);

    void SetTarget(Transform* target) override;
    void Step(float dt) override;

private:
    std::vector<std::shared_ptr<CCAction>> actionList;
};

/// Only waits, and then calls back.
class CCDelay final : public CCAction {
public:
    using OnAction = OwnedDelegate<void(Transform*, const std::vector<std::any>&)>;

    using CCAction::CCAction;
    static std::shared_ptr<CCDelay> Create(OwnedDelegate<void()> action, float time);

    void SetHandle(OnAction action, std::vector<std::any> parameters);

    /// What is called at the end, in this order and ahead of `OnComplete`.
    OwnedDelegate<void()> MyAction;
    OnAction MyOnAction;
    std::vector<std::any> Params;

private:
    void EndRun() override;
};

}  // namespace Quillory
