#pragma once

#include <cstdint>

namespace Quillory {

/// How many static meshes this battle has combined: `Runtime::State<CombineCount>()`.
struct CombineCount {
    int32_t CurrentCombineCount = 0;
};

}  // namespace Quillory
