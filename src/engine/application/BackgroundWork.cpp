#include "engine/application/BackgroundWork.h"

#include <atomic>

namespace Quillory {

/// Not part of `Runtime`, because some background work is still running while `Runtime` is being reset.
static std::atomic<int> running = 0;

BackgroundWork::BackgroundWork() {
    ++running;
}

BackgroundWork::~BackgroundWork() {
    --running;
}

bool BackgroundWork::Any() {
    return running > 0;
}

}  // namespace Quillory
