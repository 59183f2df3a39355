#include "engine/base/Runtime.h"

#include <mutex>
#include <vector>

namespace Quillory {

namespace {

std::vector<void (*)()>& Releases() {
    static std::vector<void (*)()> releases;
    return releases;
}

std::recursive_mutex& Lock() {
    static std::recursive_mutex lock;
    return lock;
}

}  // namespace

Runtime::CreationLock::CreationLock() {
    Lock().lock();
}

Runtime::CreationLock::~CreationLock() {
    Lock().unlock();
}

void Runtime::Keep(void (*release)()) {
    Releases().push_back(release);
}

void Runtime::Reset() {
    while (!Releases().empty()) {
        auto* release = Releases().back();
        Releases().pop_back();
        release();
    }
}

}  // namespace Quillory
