#include "engine/base/Runtime.h"

#include <vector>

namespace Quillory {

namespace {

std::vector<void (*)()>& Releases() {
    static std::vector<void (*)()> releases;
    return releases;
}

}  // namespace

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
