#pragma once

#include "core/lua/binding/ScriptValue.h"

namespace Quillory {

struct StageType;

/// One switch to a stage.
struct StageInfo {
    const StageType* stageType;
    std::string stageName;
    ScriptValues args;
};

/// A part of the game that has the player to itself, such as the lobby or a battle.
class IStage {
public:
    /// The work ahead of a switch. A class of stages has one when a class `Prepare` is nested in it.
    class IPrepare : public std::enable_shared_from_this<IPrepare> {
    public:
        using Finish = Delegate<void(const StageInfo&)>;

        virtual ~IPrepare() = default;

        virtual void Init(const StageInfo& info, const Finish& finish);
        /// Ends the preparation. A derived class does its work, over frames if need be, and calls this then.
        virtual void Execute();

    protected:
        StageInfo _info;
        Finish _finish;
    };

    explicit IStage(std::string name) : stageName(std::move(name)) {}
    virtual ~IStage() = default;

    virtual void OnEnter(const ScriptValues& args) { (void)args; }
    /// Called when the stage is left. It may be entered again later.
    virtual void OnExit(const ScriptValues& args) { (void)args; }

    std::string stageName;
};

}  // namespace Quillory
