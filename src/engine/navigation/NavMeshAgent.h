#pragma once

#include "engine/content/FieldList.h"
#include "engine/navigation/NavPath.h"

namespace Quillory {

/// Walks its object over the scene's navigation mesh to a destination, in the frame callbacks. It never turns the
/// object and takes no notice of other agents. When somebody else moves the object, it goes on from there.
class NavMeshAgent final : public Component {
public:
    /// In metres a second.
    float speed = 3.5f;
    /// It halts so far before the end of its path, and keeps the path.
    float stoppingDistance = 0;
    /// Of the object above the mesh.
    float baseOffset = 0;
    /// It stands, and keeps its path.
    bool isStopped = false;
    /// When off it leaves the object alone, and only keeps its path up to date with where that is.
    bool updatePosition = true;
    /// When off it waits at the start of each link for `CompleteOffMeshLink`, and leaves the object alone meanwhile.
    bool autoTraverseOffMeshLink = true;

    FIELDS(NavMeshAgent, speed, stoppingDistance, baseOffset, isStopped, updatePosition, autoTraverseOffMeshLink)

    bool IsOnNavMesh() const;
    /// Drops its path and puts the object onto the mesh there; false, and onto that very place, when none is near.
    bool Warp(const Vector3& position);

    /// Refused off the mesh, and when no mesh is near the destination. The path is pending until its next frame
    /// callback.
    bool SetDestination(const Vector3& destination);
    void ResetPath();
    bool PathPending() const { return mPending; }
    /// Until it has come to the end.
    bool HasPath() const { return mNext < mPath.corners.size(); }
    /// Its own place, then those ahead, as many as fit; gives their number.
    size_t GetCorners(std::span<Vector3> corners) const;
    /// Along the path. Infinite while a path is pending, 0 without one.
    float RemainingDistance() const;
    /// The path that it would take; its own stays.
    bool CalculatePath(const Vector3& destination, NavPath& path) const;

    /// For the paths to come. Unknown areas are ignored.
    void SetAreaCost(int area, float cost);
    float GetAreaCost(int area) const;

    struct Link {
        Vector3 start, end;
    };
    bool IsOnOffMeshLink() const { return mLink.has_value(); }
    const std::optional<Link>& CurrentOffMeshLink() const { return mLink; }
    /// Puts it at the link's end.
    void CompleteOffMeshLink();

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    /// Where the object stands, without the offset.
    Vector3 Feet() const;
    void FollowObject();
    void Walk(float way);
    void MoveObject();

    NavFilter mFilter;
    Vector3 mPosition, mDestination;
    /// Where the object was last seen or put.
    Vector3 mSeen;
    NavPath mPath;
    /// The corner that it walks to.
    size_t mNext = 0;
    std::optional<Link> mLink;
    bool mPlaced = false;
    /// The object was carried away from the mesh while it did not drive it.
    bool mAstray = false;
    bool mPending = false;
};

}  // namespace Quillory
