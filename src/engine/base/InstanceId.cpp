/*
 * Hands out IDs from one atomic counter, starting with 1.
 */
#include "engine/base/InstanceId.h"

#include <atomic>

namespace Quillory {

int32_t NextInstanceId() {
    static std::atomic<int32_t> last = 0;
    return ++last;
}

}  // namespace Quillory
