#pragma once

#include <typeinfo>

namespace Quillory {

class Transform;

/// Told when one object changes its place in the world, also by a move of a parent, or its layer.
class TransformFollower {
public:
    explicit TransformFollower(Transform& followed);
    TransformFollower(const TransformFollower&) = delete;

    /// The follower of that very class, or none.
    template <class T>
    static T* Find(const Transform& followed) {
        TransformFollower* follower = First(followed);
        while (follower && typeid(*follower) != typeid(T)) follower = follower->mNext;
        return static_cast<T*>(follower);
    }

protected:
    ~TransformFollower();

private:
    friend class SceneObject;
    friend class Transform;

    /// Moves are told again once somebody has asked for the new place; not from inside this call.
    virtual void OnMoved() = 0;
    /// These are told at once, and only of the object itself. A new parent is told before the place in the world is
    /// restored.
    virtual void OnPositionSet() {}
    virtual void OnParentChanged() {}
    /// One was put below it, moved away or doomed, or changed its place among the others.
    virtual void OnChildrenChanged() {}

    static TransformFollower* First(const Transform& followed);
    static void Tell(const Transform* followed, void (TransformFollower::*event)());

    Transform& mFollowed;
    TransformFollower* mNext;
};

}  // namespace Quillory
