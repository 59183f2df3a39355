/*
 * Keeps the followers of a transform in a singly linked list: the constructor puts the new one at
 * the head, so an event reaches the newest first.
 */
#include "engine/scene/TransformFollower.h"

#include "engine/scene/Transform.h"

namespace Quillory {

TransformFollower::TransformFollower(Transform& transform)
    : mTransform(transform), mNext(std::exchange(transform.mListeners, this)) {}

TransformFollower::~TransformFollower() {
    // Going by the address of each link removes the head like a later entry.
    TransformFollower** link = &mTransform.mListeners;
    while (*link != this) link = &(*link)->mNext;
    *link = mNext;
}

TransformFollower* TransformFollower::First(const Transform& transform) {
    return transform.mListeners;
}

void TransformFollower::Notify(const Transform* transform, void (TransformFollower::*event)()) {
    for (auto* listener = transform ? transform->mListeners : nullptr; listener; listener = listener->mNext) {
        (listener->*event)();
    }
}

}  // namespace Quillory
