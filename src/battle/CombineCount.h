#pragma once

#include <cstdint>

namespace Quillory {

/// Number of static meshes combined in this battle: `Runtime::State<CombineCount>()`. Always 0 at present.
struct CombineCount {
    int32_t CurrentCombineCount = 0;
};

}  // namespace Quillory
