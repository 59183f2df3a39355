#include "battle/movement/movers/PhysicsMoverComponent.h"

#include "battle/movement/Vector3Int.h"
#include "battle/movement/movers/PhysicsMoverProxy.h"
#include "engine/base/Debug.h"

namespace Quillory {

bool PhysicsMoverComponent::InitPhysicsMover(const PhysicsMoverProxy& proxy) {
    Index = proxy.Index;
    m_fMoveSpeed = proxy.MoveSpeed;
    std::vector<Vector3> positions;
    if (proxy.PathList) {
        for (const Ref<Transform>& point : proxy.PathList->transforms) {
            // Rounded like everything that the server and all clients must agree on (see SyncRounding.h).
            if (point) positions.push_back(Round2EF(point->Position()));
        }
    }
    if (positions.empty()) {
        Debug::LogError("The moving platform {0} has no path", Index);
        return false;
    }
    InitPath(std::move(positions));
    return true;
}

void PhysicsMoverComponent::InitPath(std::vector<Vector3> positions) {
    // Append the way back: after A, B and C, the platform returns over B to A.
    for (size_t i = positions.size() - 1; i > 0; --i) positions.push_back(positions[i - 1]);

    PathPointList.clear();
    PathLength = PathStep = 0;
    ClientTime = 0;
    CurrentPos = positions.front();

    for (const Vector3& point : positions) {
        if (!PathPointList.empty()) PathLength += Distance(PathPointList.back().kPos, point);
        PathPointList.push_back({.kPos = point, .fPathLength = PathLength});
    }
    for (PathPoint& point : PathPointList) point.fStep = PathLength > 0 ? point.fPathLength / PathLength : 0;
}

size_t PhysicsMoverComponent::_findSegementIndex(float step) const {
    size_t segment = 0;
    while (segment + 2 < PathPointList.size() && PathPointList[segment + 1].fStep < step) ++segment;
    return segment;
}

void PhysicsMoverComponent::UpdatePathStep(float step) {
    PathStep = step;
    MoveAlongPath(0);
}

// `PathStep` and `fStep` are fractions of the whole way to the end of the path and back: 0 is the start, and so is 1.
bool PhysicsMoverComponent::MoveAlongPath(float seconds) {
    if (PathStep < 0 || PathStep >= 1 || PathLength <= 0) return false;
    const size_t segment = _findSegementIndex(PathStep);
    const PathPoint &from = PathPointList[segment], &to = PathPointList[segment + 1];

    PathStep += m_fMoveSpeed * seconds / PathLength;
    if (PathStep < to.fStep) {
        const float metresAfterFrom = PathLength * PathStep - from.fPathLength;
        CurrentPos = from.kPos + (to.kPos - from.kPos).Normalized() * metresAfterFrom;
    } else if (PathStep >= 1) {
        // The platform is back at the start. Begin the next round.
        PathStep = 0;
        CurrentPos = to.kPos;
    } else {
        // The platform has passed `to`, and continues towards the next point.
        const PathPoint& next = PathPointList[std::min(segment + 2, PathPointList.size() - 1)];
        const float metresAfterTo = (PathStep - to.fStep) * PathLength;
        CurrentPos = to.kPos + (next.kPos - to.kPos).Normalized() * metresAfterTo;
    }
    return true;
}

void PhysicsMoverComponent::UpdatePos(float seconds) {
    ClientTime += ToMilliseconds(seconds);
    MoveAlongPath(seconds);
}

REGISTER_ENTITY_COMPONENT(PhysicsMoverComponent)

}  // namespace Quillory
