#include "engine/base/Thread.h"

#include <thread>

namespace Quillory {

static const std::thread::id mainThread = std::this_thread::get_id();

bool OnMainThread() {
    return std::this_thread::get_id() == mainThread;
}

}  // namespace Quillory
