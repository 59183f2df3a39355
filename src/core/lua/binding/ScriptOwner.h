#pragma once

#include <memory>

namespace Quillory {

class ScriptState;

/// Ends a script state, after which scripts can't be called. If a script is running, the state is deleted when the
/// outermost call returns.
struct ScriptStateDeleter {
    void operator()(ScriptState* state) const;
};
using ScriptOwner = std::unique_ptr<ScriptState, ScriptStateDeleter>;

}  // namespace Quillory
