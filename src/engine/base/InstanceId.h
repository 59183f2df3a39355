#pragma once

#include <cstdint>

namespace Quillory {

/// Returns a new ID for an object, component or asset. IDs are positive and increasing, and are never reused.
/// Thread-safe.
int32_t NextInstanceId();

}  // namespace Quillory
