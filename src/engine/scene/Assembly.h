#pragma once

namespace Quillory {

/// While an `Assembly` exists, `Awake` of new components is postponed. This allows creating a whole object tree, with
/// its fields and references, before the first `Awake` runs.
class Assembly {
public:
    Assembly();
    ~Assembly();
    Assembly(const Assembly&) = delete;
};

}  // namespace Quillory
