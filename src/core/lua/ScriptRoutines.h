#pragma once

#include "engine/scene/Component.h"

namespace Quillory {

/// The coroutines that scripts start with `StartCoroutine`.
class ScriptRoutines {
public:
    /// Sets the component that runs the scripts' coroutines. Destroying the component ends them.
    static void RunOn(Component& component);
};

}  // namespace Quillory
