#pragma once

#include <deque>

#include "core/managers/Attributes.h"
#include "core/managers/GlobalConst.h"
#include "core/managers/IManager.h"
#include "ui/framework/stages/StageType.h"

namespace Quillory {

/// The stack of stages. The player is in the top stage. A switch is prepared immediately but performed in the next
/// tick, so that the stage never changes while other code is running.
class StageManager final : public IManager, public ITickable, public Tracked {
public:
    static constexpr MgrAttribute Mark{Core::coreSessionID};

    using StageCreateConfig = Quillory::StageCreateConfig;
    using StageInfo = Quillory::StageInfo;

    enum class ActionType {
        /// Enters a new stage. If a stage with the same name is on the stack, removes it and all stages above it.
        Switch,
        /// Leaves the top stage and removes it from the stack.
        Pop,
        /// Enters the top stage again.
        Awake,
        /// Leaves the top stage, but keeps it on the stack.
        Sleep,
    };

    struct StageAction {
        ActionType type;
        /// The stage to enter. `stage` and `args` are only used by `Switch`.
        std::shared_ptr<IStage> stage;
        ScriptValues args;
    };

    bool Init() override { return true; }
    /// Leaves the top stage and clears the stack.
    void Terminate() override;
    bool Tick(float dt) override;

    /// Switches to a stage. Unless the switch is forced, does nothing if the stage is already running or any stage is
    /// being prepared. If the preparation throws an exception, the switch is cancelled, and the exception is passed on
    /// to the caller.
    void SwitchToStage(const StageCreateConfig& config, const ScriptValues& args);
    void ForceSwitchToStage(const StageCreateConfig& config, const ScriptValues& args);
    void SwitchToStage(const StageType& type, const std::string& stageName, bool force, const ScriptValues& args);
    template <class Stage>
    void SwitchToStage(const std::string& stageName, const ScriptValues& args) {
        SwitchToStage(StageType::Of<Stage>(), stageName, false, args);
    }
    /// Leaves the top stage and enters the one below it.
    void SwitchBack();

    /// Returns the name of the stage being prepared or, if there is none, of the top stage. Empty if there is neither.
    std::string GetCurrentStageName() const;
    bool IsExist(const std::string& stageName) const;

private:
    /// Returns whether the game may switch to a stage now.
    bool IsValid(const std::string& stageName, bool force) const;
    void CheckStage(const StageInfo& info);
    /// Requests the actions that leave the current stage and enter the given one.
    void AddSwitchAction(const StageInfo& info);
    void HandleAction(const StageAction& action);
    void HandleSwitch(const StageAction& action);
    /// Leaves the top stage. If `remove` is true, also removes it from the stack.
    void HandlePop(bool remove);
    void HandleAwake();

    std::deque<StageAction> _actions;
    std::vector<std::shared_ptr<IStage>> _stacks;
    /// Name of the stage that is being prepared; empty if there is none.
    std::string _preparingTopStage;
};

}  // namespace Quillory
