#pragma once

#include "actions/tree/Blackboard.h"

namespace Quillory {

class TreeOwner;

/// State of a running tree. The nodes of its nested trees share it.
struct TreeRun {
    /// Returns the variables of the blackboard or, if there is none, those of the run.
    Variables& GetVariables() { return blackboard ? *blackboard.Get() : ownVariables; }
    /// Returns the engine's time in seconds, without the pauses of this tree.
    double Now() const;

    /// Set when the tree is stopped. The current tick then doesn't call any further tasks.
    bool stopped = false;
    bool paused = false;
    double pauseStart = 0;
    double pausedSeconds = 0;

    /// The tree whose nodes are currently running, and the trees that it is nested in.
    struct Nesting {
        std::string_view name;
        const Nesting* outer;
    };
    const Nesting* nesting = nullptr;

    Ref<TreeOwner> owner;
    Ref<Blackboard> blackboard;
    Variables ownVariables;
    /// Name of the tree for error messages.
    std::string name;
};

}  // namespace Quillory
