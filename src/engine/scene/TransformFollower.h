#pragma once

namespace Quillory {

class Transform;

/// Told when one object changes its place in the world, also by a move of a parent, or its layer.
class TransformFollower {
public:
    explicit TransformFollower(Transform& followed);
    TransformFollower(const TransformFollower&) = delete;

protected:
    ~TransformFollower();

private:
    friend class Transform;

    /// Moves are told again once somebody has asked for the new place; not from inside this call.
    virtual void OnMoved() = 0;

    Transform& mFollowed;
    TransformFollower* mNext;
};

}  // namespace Quillory
