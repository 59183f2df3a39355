#pragma once

#include "engine/content/FieldList.h"
#include "engine/navigation/NavPath.h"

namespace Quillory {

/// Moves its object over the scene's navigation mesh to a destination, a little in each frame. Doesn't rotate the
/// object or avoid other agents. If something else moves the object, the agent continues from there.
class NavMeshAgent final : public Component {
public:
    /// In metres per second.
    float speed = 3.5f;
    /// The agent stops at this distance from the end of its path, and keeps the path.
    float stoppingDistance = 0;
    /// Height of the object above the mesh.
    float baseOffset = 0;
    /// If true, the agent stands still, but keeps its path.
    bool isStopped = false;
    /// If false, the agent doesn't move the object, but keeps its path up to date with the object's position.
    bool updatePosition = true;
    /// If false, the agent waits at the start of each link until `CompleteOffMeshLink` is called. In the meantime it
    /// doesn't move the object.
    bool autoTraverseOffMeshLink = true;

    FIELDS(NavMeshAgent, speed, stoppingDistance, baseOffset, isStopped, updatePosition, autoTraverseOffMeshLink)

    bool IsOnNavMesh() const;
    /// Clears the path and puts the object on the mesh near `position`. If no mesh is near, puts it exactly at
    /// `position` and returns false.
    bool Warp(const Vector3& position);

    /// Returns false if the agent is off the mesh, or if no mesh is near the destination. The path is calculated in the
    /// agent's next `Update`; until then it is pending.
    bool SetDestination(const Vector3& destination);
    void ResetPath();
    bool PathPending() const { return mPending; }
    /// Returns false once the agent has reached the end of its path.
    bool HasPath() const { return mNext < mPath.corners.size(); }
    /// Fills `corners` with the agent's position and as many of the next corners as fit. Returns their number.
    size_t GetCorners(std::span<Vector3> corners) const;
    /// Returns the length of the remaining path. Infinite while a path is pending, 0 without a path.
    float RemainingDistance() const;
    /// Calculates a path to `destination` without changing the agent's own path.
    bool CalculatePath(const Vector3& destination, NavPath& path) const;

    /// Applies to paths calculated from now on. Unknown areas are ignored.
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
    /// Returns the object's position on the ground, without `baseOffset`.
    Vector3 GroundPosition() const;
    void FollowObject();
    void Walk(float way);
    void MoveObject();

    NavFilter mFilter;
    Vector3 mPosition, mDestination;
    /// `GroundPosition()` after the last update. If it differs now, something else has moved the object.
    Vector3 mLastGround;
    NavPath mPath;
    /// Index of the corner that the agent is walking towards.
    size_t mNext = 0;
    std::optional<Link> mLink;
    bool mPlaced = false;
    /// Whether the object was last seen off the mesh. If so, the agent looks for the mesh again in every frame.
    bool mOffMesh = false;
    bool mPending = false;
};

}  // namespace Quillory
