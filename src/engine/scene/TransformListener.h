#pragma once

#include <typeinfo>

namespace Quillory {

class Transform;

/// Listener for changes to an object. It is notified when the object's position, rotation or scale in world space
/// changes, even if only a parent has moved. It is also notified when the object's layer changes.
class TransformListener {
public:
    explicit TransformListener(Transform& transform);
    TransformListener(const TransformListener&) = delete;

    /// Returns the listener of exactly this class, or null.
    template <class T>
    static T* Find(const Transform& transform) {
        TransformListener* listener = First(transform);
        while (listener && typeid(*listener) != typeid(T)) listener = listener->mNext;
        return static_cast<T*>(listener);
    }

protected:
    ~TransformListener();

private:
    friend class SceneObject;
    friend class Transform;

    /// Called when the transform has changed. Further changes aren't reported until code reads the transform again.
    /// Don't read transforms in this callback, because the transforms of descendants may be outdated.
    virtual void OnMoved() = 0;
    /// Unlike `OnMoved`, the following callbacks are called for every change, but only for changes to the object
    /// itself. `SetParent` calls `OnParentChanged` before it restores the position in world space.
    virtual void OnPositionSet() {}
    virtual void OnParentChanged() {}
    /// Called when a child was added, moved to another parent, reordered, or marked for destruction by `Destroy`. Not
    /// called by `DestroyImmediate`.
    virtual void OnChildrenChanged() {}

    static TransformListener* First(const Transform& transform);
    static void Notify(const Transform* transform, void (TransformListener::*event)());

    Transform& mTransform;
    TransformListener* mNext;
};

}  // namespace Quillory
