#include "ecs/framework/SafeAERC.h"

#include "engine/base/Debug.h"

namespace Quillory {

void SafeAERC::Retain(const void* owner) {
    if (std::find(mOwners.begin(), mOwners.end(), owner) != mOwners.end()) {
        return Debug::LogError("Entity is already retained by owner");
    }
    mOwners.push_back(owner);
}

void SafeAERC::Release(const void* owner) {
    // Search backwards: the last owner to retain the entity is usually the first to release it.
    const auto found = std::find(mOwners.rbegin(), mOwners.rend(), owner);
    if (found == mOwners.rend()) return Debug::LogError("Entity is not retained by owner");
    *found = mOwners.back();
    mOwners.pop_back();
}

}  // namespace Quillory
