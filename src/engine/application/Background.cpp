#include "engine/application/Background.h"

#include <atomic>

namespace Quillory {

/// Outlives the state of the run, whose last parts still end their work.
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
