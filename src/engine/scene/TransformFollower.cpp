#include "engine/scene/TransformFollower.h"

#include "engine/scene/Transform.h"

namespace Quillory {

TransformFollower::TransformFollower(Transform& followed)
    : mFollowed(followed), mNext(std::exchange(followed.mFollowers, this)) {}

TransformFollower::~TransformFollower() {
    TransformFollower** place = &mFollowed.mFollowers;
    while (*place != this) place = &(*place)->mNext;
    *place = mNext;
}

}  // namespace Quillory
