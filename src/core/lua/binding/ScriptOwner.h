#pragma once

#include <memory>

namespace Quillory {

class ScriptState;

/// Ends a script state. One that is running ends when its last call returns; until then only that call goes on.
struct ScriptEnder {
    void operator()(ScriptState* state) const;
};
using ScriptOwner = std::unique_ptr<ScriptState, ScriptEnder>;

}  // namespace Quillory
