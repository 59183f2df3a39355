#pragma once

#include "actions/tree/Blackboard.h"

namespace Quillory {

class TreeOwner;

/// State of a running tree, shared with its nested trees.
struct TreeRun {
    /// Returns the variables of the blackboard. If there is no blackboard, returns variables that only this run uses.
    BlackboardVariables& GetVariables() { return blackboard ? *blackboard.Get() : ownVariables; }
    /// Returns the engine's time in seconds, excluding this tree's pauses.
    double Now() const;

    /// Set when the tree is stopped. The current tick then doesn't call any further tasks.
    bool stopped = false;
    bool paused = false;
    double pauseStart = 0;
    double pausedSeconds = 0;

    /// The tree whose nodes are currently running, and the trees that contain it.
    struct Nesting {
        std::string_view name;
        const Nesting* outer;
    };
    const Nesting* nesting = nullptr;

    Ref<TreeOwner> owner;
    Ref<Blackboard> blackboard;
    BlackboardVariables ownVariables;
    /// The tree's name for error messages.
    std::string name;
};

}  // namespace Quillory
