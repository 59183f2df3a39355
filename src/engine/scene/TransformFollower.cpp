#include "engine/scene/TransformFollower.h"

#include "engine/scene/Transform.h"

namespace Quillory {

TransformFollower::TransformFollower(Transform& followed)
    : mFollowed(followed), mNext(std::exchange(followed.mFollowers, this)) {}

TransformFollower::~TransformFollower() {
    TransformFollower** link = &mFollowed.mFollowers;
    while (*link != this) link = &(*link)->mNext;
    *link = mNext;
}

TransformFollower* TransformFollower::First(const Transform& followed) {
    return followed.mFollowers;
}

void TransformFollower::Notify(const Transform* followed, void (TransformFollower::*event)()) {
    for (auto* follower = followed ? followed->mFollowers : nullptr; follower; follower = follower->mNext) {
        (follower->*event)();
    }
}

}  // namespace Quillory
