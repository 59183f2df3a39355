/*
 * Holds the corners that an agent walks along, and the index of the one it is heading for. Search
 * results replace the corners and restart at the first one, `HeadStraightFor` replaces them with a
 * single point, and `Advance` moves the index on as the agent gets close.
 */
#include "battle/crowd/AIBoidsPath.h"

#include "core/profiling/ProfilerSample.h"
#include "engine/base/Debug.h"
#include "engine/render/DebugDraw.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

bool AIBoidsPath::Advance(const Vector3& agentPos, float reach) {
    // Passes at most one corner per call. A distance of exactly `reach` doesn't count as reached.
    if (!(Distance(GetCurrentPos(), agentPos) < reach)) return false;
    ++CurrentPointIndex;
    return true;
}

void AIBoidsPath::OnInit() {
    Points.reserve(16);
    Clear();
    Stops.clear();
    Destination = {};
    LastFindPathTime = 0;
}

// Leaves `Stops`, `Destination` and `LastFindPathTime` alone.
// `AIAnyPathUpdateSystem::SetDestination` relies on this, because it fills `Stops` before this
// call.
void AIBoidsPath::Clear() {
    Points.clear();
    CurrentPointIndex = 0;
}

void AIBoidsPath::HeadStraightFor(const Vector3& point) {
    Clear();
    Points.push_back(point);
    Destination = point;
}

void AIBoidsPath::InitFromWayPoints(std::span<const Vector3> corners) {
    const ProfilerSample sample("AINav.InitWayPoints");
    Points.assign(corners.begin(), corners.end());
    CurrentPointIndex = 0;
}

void AIBoidsPath::InitFromWayPoints(std::span<const NavLocation> corners) {
    const ProfilerSample sample("AINav.InitWayPoints");
    Clear();
    for (const NavLocation& corner : corners) Points.push_back(corner.position);
}

void AIBoidsPath::InitFromGraphPath(const CrowdPath& path) {
    // After a failed search, the previous corners and the current index remain.
    if (path.outcome == CrowdPath::Found) InitFromWayPoints(path.corners);
}

void AIBoidsPath::InitFromNavPath(const NavPath& path) {
    // A path with 255 corners is still accepted. With 256, the agent keeps its previous path.
    if (path.corners.size() > 255) return Debug::LogError("AI NavMeshPath overflow !!! {0}", path.corners.size());
    InitFromWayPoints(path.corners);
}

void AIBoidsPath::Draw() const {
    const Vector3 size = Vector3::One() * 0.4f;
    for (size_t i = 0; i < Points.size(); ++i) {
        if (i == CurrentPointIndex) DebugDraw::Box({Points[i], size}, {}, {1, 0, 0, 1});
        else DebugDraw::Sphere(Points[i], 0.2f, {0, 1, 1, 1});
    }
    DebugDraw::Box({Destination, size}, {}, {0, 1, 0, 1});
}

REGISTER_COMPONENT(AIBoidsPath)

}  // namespace Quillory
