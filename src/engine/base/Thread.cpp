#include "engine/base/Thread.h"

#include <atomic>
#include <thread>

namespace Quillory {

static std::atomic<std::thread::id> mainThread;

bool OnMainThread() {
    std::thread::id nobody;
    const auto self = std::this_thread::get_id();
    return mainThread.compare_exchange_strong(nobody, self) || nobody == self;
}

void ClaimMainThread() {
    mainThread = std::this_thread::get_id();
}

}  // namespace Quillory
