#pragma once

namespace Quillory {

/// While one exists, new components wait with their creation hook, so that a whole tree is in place, with its fields
/// and references set, before the first of them runs.
class Assembly {
public:
    Assembly();
    ~Assembly();
    Assembly(const Assembly&) = delete;
};

}  // namespace Quillory
