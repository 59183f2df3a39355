#pragma once

namespace Quillory {

/// While an `Assembly` exists, `Awake` of new components is postponed. This way a whole tree is in place, with its
/// fields and references set, before the first `Awake` runs.
class Assembly {
public:
    Assembly();
    ~Assembly();
    Assembly(const Assembly&) = delete;
};

}  // namespace Quillory
