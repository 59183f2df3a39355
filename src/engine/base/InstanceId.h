#pragma once

#include <cstdint>

namespace Quillory {

/// For objects, components and assets: positive, rising, never given twice. Any thread.
int32_t NextInstanceId();

}  // namespace Quillory
