#pragma once

namespace Quillory {

/// Postpones `Awake` of new components until the end of the scope: `const PostponeAwake untilScopeEnds;`. This allows
/// creating a whole object tree, with its fields and references, before the first `Awake` runs. Components that were
/// destroyed in the meantime never awake.
class PostponeAwake {
public:
    PostponeAwake();
    ~PostponeAwake();
    PostponeAwake(const PostponeAwake&) = delete;
};

}  // namespace Quillory
