#include "battle/movement/facing/TransformJobs.h"

#include "assets/pools/AssetPool.h"
#include "engine/navigation/NavMeshQuery.h"
#include "engine/scene/Transform.h"

namespace Quillory {

namespace {

bool IsParkedAgent(const Vector3& position) {
    return std::abs(position.x - AssetPool::OutScreenPosition.x) < 0.001f;
}

}  // namespace

void ReadTransformJob::Execute(size_t index, const Transform& transform) const {
    if (!Rotations.empty()) Rotations[index] = transform.Rotation();
    if (Positions.empty()) return;
    Vector3& position = Positions[index];
    position = transform.Position();
    if (IsParkedAgent(position)) return;
    const float reach = NavMeshSearchDistance;
    const Vector3 extents{Agents[index].disableNavMeshMap ? 0 : reach, reach * 0.5f, reach};
    if (const NavLocation location = meshQuery.MapLocation(position, extents)) position = location.position;
}

void WriteTransformJob::Execute(size_t index, Transform& transform) const {
    if (!IsParkedAgent(Positions[index])) transform.SetPositionAndRotation(Positions[index], Rotations[index]);
}

}  // namespace Quillory
