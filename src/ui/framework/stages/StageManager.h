#pragma once

#include <deque>

#include "core/managers/Attributes.h"
#include "core/managers/GlobalConst.h"
#include "core/managers/IManager.h"
#include "ui/framework/stages/StageType.h"

namespace Quillory {

/// The stack of stages; the one on top has the player. Switches are prepared at once and carried out at the next tick,
/// so that a stage never changes in the middle of others' work.
class StageManager final : public IManager, public ITickable, public Tracked {
public:
    static constexpr MgrAttribute Mark{Core::coreSessionID};

    using StageCreateConfig = Quillory::StageCreateConfig;
    using StageInfo = Quillory::StageInfo;

    enum class ActionType {
        /// Enters a new stage. One of the same name goes, with all above it.
        Switch,
        /// Leaves the top stage for good.
        Pop,
        /// Enters the top stage again.
        Awake,
        /// Leaves the top stage, which stays on the stack.
        Sleep,
    };

    struct StageAction {
        ActionType type;
        /// The stage to enter; only a switch has one, as it has the arguments.
        std::shared_ptr<IStage> stage;
        ScriptValues args;
    };

    bool Init() override { return true; }
    /// Leaves the top stage and forgets all of them.
    void Terminate() override;
    bool Tick(float dt) override;

    /// Refused for the stage that runs or is being prepared, and while another one is, unless forced. Throws what the
    /// preparation throws; there is no switch then.
    void SwitchToStage(const StageCreateConfig& config, const ScriptValues& args);
    void ForceSwitchToStage(const StageCreateConfig& config, const ScriptValues& args);
    void SwitchToStage(const StageType& type, const std::string& stageName, bool force, const ScriptValues& args);
    template <class Stage>
    void SwitchToStage(const std::string& stageName, const ScriptValues& args) {
        SwitchToStage(StageType::Of<Stage>(), stageName, false, args);
    }
    /// Leaves the top stage for the one below.
    void SwitchBack();

    /// The stage being prepared, else the top one; empty without either.
    std::string GetCurrentStageName() const;
    bool IsExist(const std::string& stageName) const;

private:
    bool IsValid(const std::string& stageName, bool force) const;
    void CheckStage(const StageInfo& info);
    void AddSwitchAction(const StageInfo& info);
    void HandleAction(const StageAction& action);
    void HandleSwitch(const StageAction& action);
    void HandlePop(bool remove);
    void HandleAwake();

    std::deque<StageAction> _actions;
    std::vector<std::shared_ptr<IStage>> _stacks;
    std::string _preparingTopStage;
};

}  // namespace Quillory
