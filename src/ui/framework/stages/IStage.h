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
    /// Prepares the game for a stage before the stage is entered. If a stage needs preparation, define a nested class
    /// `Prepare` in the stage's class.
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
    /// Called when the game leaves the stage. `OnEnter` may be called again later.
    virtual void OnExit(const ScriptValues& args) { (void)args; }

    std::string stageName;
};

}  // namespace Quillory
