#pragma once

#include "engine/base/Delegate.h"

namespace Quillory {

/// Callbacks that script functions need from the launcher. Accessed through `Runtime::State<ScriptServices>()`.
struct ScriptServices {
    /// Enables or disables the developer tools, if the launcher has any.
    Delegate<void(bool active)> setDebugActive;
};

}  // namespace Quillory
