#pragma once

#include <cstdint>

namespace Quillory {

/// Number of static meshes that were combined in this battle. Currently always 0, because nothing counts them. Access
/// it with `Runtime::State<CombinedMeshCount>()`.
struct CombinedMeshCount {
    int32_t CurrentCombineCount = 0;
};

}  // namespace Quillory
