#pragma once

#include "core/lua/binding/ScriptValue.h"

namespace Quillory {

struct StageType;

/// A request to switch to a stage.
struct StageInfo {
    const StageType* stageType;
    std::string stageName;
    ScriptValues args;
};

/// A main state of the game, such as the lobby or a battle. The player is in one stage at a time.
class IStage {
public:
    /// Preparation that must be completed before a stage is entered. To add one, define a nested class `Prepare` in the
    /// stage class.
    class IPrepare : public std::enable_shared_from_this<IPrepare> {
    public:
        using Finish = Delegate<void(const StageInfo&)>;

        virtual ~IPrepare() = default;

        virtual void Init(const StageInfo& info, const Finish& finish);
        /// Completes the preparation. Overrides must do their work first, over several frames if necessary, and then
        /// call this function.
        virtual void Execute();

    protected:
        StageInfo _info;
        Finish _finish;
    };

    explicit IStage(std::string name) : stageName(std::move(name)) {}
    virtual ~IStage() = default;

    virtual void OnEnter(const ScriptValues& args) { (void)args; }
    /// Called when the stage is left. The stage may be entered again later.
    virtual void OnExit(const ScriptValues& args) { (void)args; }

    std::string stageName;
};

}  // namespace Quillory
