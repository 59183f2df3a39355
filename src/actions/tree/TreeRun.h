#pragma once

#include "actions/tree/Blackboard.h"

namespace Quillory {

class TreeOwner;

/// What the nodes of a running tree share, those of its nested trees too.
struct TreeRun {
    /// The variables of the blackboard, or without one the run's own.
    Variables& GetVariables() { return blackboard ? *blackboard.Get() : ownVariables; }
    /// Seconds on the engine's clock, which stands for this tree while it is paused.
    double Now() const;

    /// Set by a stop: the tick that is under way calls no further task.
    bool cut = false;
    bool paused = false;
    double pauseStart = 0;
    double pausedSeconds = 0;

    /// The tree whose nodes have their turn, and those that it is nested in.
    struct Nesting {
        std::string_view name;
        const Nesting* outer;
    };
    const Nesting* nesting = nullptr;

    Ref<TreeOwner> owner;
    Ref<Blackboard> blackboard;
    Variables ownVariables;
    /// The tree's name for error lines.
    std::string name;
};

}  // namespace Quillory
