#pragma once

#include <memory>

namespace Quillory {

class ScriptState;

/// Ends a script state. If a script is running, the state is deleted when the outermost call returns; no further calls
/// are possible.
struct ScriptEnder {
    void operator()(ScriptState* state) const;
};
using ScriptOwner = std::unique_ptr<ScriptState, ScriptEnder>;

}  // namespace Quillory
