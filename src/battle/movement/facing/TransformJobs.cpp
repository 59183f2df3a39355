#include "battle/movement/facing/TransformJobs.h"

#include "assets/pools/AssetPool.h"
#include "engine/navigation/NavMeshQuery.h"
#include "engine/scene/Transform.h"

namespace Quillory {

namespace {

/// Returns whether an agent at this position isn't in use. Unused agents wait out of sight.
bool IsUnused(const Vector3& position) {
    return std::abs(position.x - AssetPool::OutScreenPosition.x) < 0.001f;
}

}  // namespace

void ReadTransformJob::Execute(size_t index, const Transform& transform) const {
    // The caller leaves a list empty if it doesn't need these values.
    if (!Rotations.empty()) Rotations[index] = transform.Rotation();
    if (Positions.empty()) return;
    Vector3& position = Positions[index];
    position = transform.Position();
    // Agents that aren't in use wait out of sight, and stay there.
    if (IsUnused(position)) return;

    // Move the position to the nearest point of the navigation mesh. A monster that walks over an edge to fall down
    // (`disableNavMeshMap`) must not be moved back to the edge. Don't set the reach in the z direction to 0 as well:
    // that would change how monsters fall over edges.
    const float reach = NavMeshSearchDistance;
    const float reachX = Agents[index].disableNavMeshMap ? 0 : reach;
    const NavLocation location = meshQuery.MapLocation(position, {reachX, reach * 0.5f, reach});
    if (location) position = location.position;
}

void WriteTransformJob::Execute(size_t index, Transform& transform) const {
    if (!IsUnused(Positions[index])) transform.SetPositionAndRotation(Positions[index], Rotations[index]);
}

}  // namespace Quillory
