#pragma once

#include "engine/scene/Component.h"

namespace Quillory {

/// The routines that scripts start with `StartCoroutine`.
class ScriptRoutines {
public:
    /// Lets the scripts' routines run on this component, and end with it.
    static void RunOn(Component& component);
};

}  // namespace Quillory
