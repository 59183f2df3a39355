/*
 * Chains listeners through their own `mNext` fields, starting at the transform, which must outlive
 * them because the destructor searches its list.
 */
#include "engine/scene/TransformListener.h"

#include "engine/scene/Transform.h"

namespace Quillory {

TransformListener::TransformListener(Transform& transform)
    : mTransform(transform), mNext(std::exchange(transform.mListeners, this)) {}

TransformListener::~TransformListener() {
    TransformListener** link = &mTransform.mListeners;
    while (*link != this) link = &(*link)->mNext;
    *link = mNext;
}

TransformListener* TransformListener::First(const Transform& transform) {
    return transform.mListeners;
}

void TransformListener::Notify(const Transform* transform, void (TransformListener::*event)()) {
    // `mNext` is read after the callback, so a callback must not destroy its own listener.
    for (auto* listener = transform ? transform->mListeners : nullptr; listener; listener = listener->mNext) {
        (listener->*event)();
    }
}

}  // namespace Quillory
