#pragma once

#include "engine/content/FieldList.h"
#include "engine/navigation/NavPath.h"

namespace Quillory {

/// Moves its object to a destination on the scene's navigation mesh. Doesn't rotate the object or avoid other agents.
/// If something else moves the object, the agent continues from the new position.
class NavMeshAgent final : public Component {
public:
    /// In metres per second.
    float speed = 3.5f;
    /// The agent stops at this distance from the end of its path, but keeps the path.
    float stoppingDistance = 0;
    /// Height of the object above the mesh.
    float baseOffset = 0;
    /// If true, the agent doesn't move, but keeps its path.
    bool isStopped = false;
    /// If false, the agent doesn't move the object, but keeps its path up to date with the object's position.
    bool updatePosition = true;
    /// If false, the agent waits at the start of each link, without moving the object, until `CompleteOffMeshLink` is
    /// called.
    bool autoTraverseOffMeshLink = true;

    FIELDS(NavMeshAgent, speed, stoppingDistance, baseOffset, isStopped, updatePosition, autoTraverseOffMeshLink)

    bool IsOnNavMesh() const;
    /// Clears the path, and places the object on the mesh near `position`. If there is no mesh nearby, places the
    /// object exactly at `position` and returns false.
    bool Warp(const Vector3& position);

    /// Requests a path to `destination`. The agent calculates it in its next `Update`; until then, the path is pending.
    /// Returns false if the agent isn't on the mesh, or if there is no mesh near the destination.
    bool SetDestination(const Vector3& destination);
    void ResetPath();
    bool PathPending() const { return mPending; }
    /// Returns false once the agent has reached the end of its path.
    bool HasPath() const { return mNextCorner < mPath.corners.size(); }
    /// Fills `corners` with the agent's position, followed by as many of the next corners as fit. Returns the number of
    /// points written.
    size_t GetCorners(std::span<Vector3> corners) const;
    /// Returns the length of the remaining path: infinite while a path is pending, 0 if there is no path.
    float RemainingDistance() const;
    /// Calculates a path to `destination` without changing the agent's own path.
    bool CalculatePath(const Vector3& destination, NavPath& path) const;

    /// Sets the cost per metre for paths calculated from now on. Unknown areas are ignored.
    void SetAreaCost(int area, float cost);
    float GetAreaCost(int area) const;

    struct Link {
        Vector3 start, end;
    };
    bool IsOnOffMeshLink() const { return mLink.has_value(); }
    const std::optional<Link>& CurrentOffMeshLink() const { return mLink; }
    /// Moves the agent to the end of the link.
    void CompleteOffMeshLink();

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    /// Returns the point that is `baseOffset` below the object. Normally, this point is on the ground.
    Vector3 FootPosition() const;
    /// Removes the agent from the mesh, and clears its path.
    void LeaveMesh();
    /// If something else has moved the object, or if the agent isn't on the mesh yet, continues from the point on the
    /// mesh that is nearest to the object.
    void FollowObject();
    /// Moves `mPosition` along the path. On the ground, it follows the height of the mesh.
    void Walk(float distance);
    /// Moves the agent exactly to the end of its link, or to the next corner of its path. If a link starts at this
    /// corner, the agent is on the link from now on.
    void MoveToTarget();
    /// Moves the object to the agent's position.
    void MoveObject();

    NavFilter mFilter;
    /// The agent's position on the mesh or on a link. Only valid if `mHasPosition` is set.
    Vector3 mPosition;
    bool mHasPosition = false;
    Vector3 mDestination;
    /// `FootPosition()` after the agent's last update. If the current position differs, something else has moved the
    /// object.
    Vector3 mLastFoot;
    NavPath mPath;
    /// Index of the corner that the agent is walking towards.
    size_t mNextCorner = 0;
    /// The link that the agent is on.
    std::optional<Link> mLink;
    /// Whether the object was off the mesh in the last update. If `updatePosition` is false, the agent nevertheless
    /// keeps its last position and its path.
    bool mIsObjectOffMesh = false;
    /// Whether the next `Update` has to calculate the path to `mDestination`.
    bool mPending = false;
};

}  // namespace Quillory
