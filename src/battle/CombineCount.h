#pragma once

#include <cstdint>

namespace Quillory {

/// Number of static meshes that were combined in this battle. Always 0 at present. Access it with
/// `Runtime::State<CombineCount>()`.
struct CombineCount {
    int32_t CurrentCombineCount = 0;
};

}  // namespace Quillory
