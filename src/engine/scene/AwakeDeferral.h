#pragma once

namespace Quillory {

/// While an `AwakeDeferral` exists, `Awake` of new components is postponed. This allows creating a whole object tree,
/// with its fields and references, before the first `Awake` runs.
class AwakeDeferral {
public:
    AwakeDeferral();
    ~AwakeDeferral();
    AwakeDeferral(const AwakeDeferral&) = delete;
};

}  // namespace Quillory
