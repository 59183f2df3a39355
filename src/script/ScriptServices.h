#pragma once

#include "engine/base/Delegate.h"

namespace Quillory {

/// What the scripts' functions need of the launcher: `Runtime::State<ScriptServices>()`.
struct ScriptServices {
    /// Switches the developers' tools that it has.
    Delegate<void(bool active)> setDebugActive;
};

}  // namespace Quillory
