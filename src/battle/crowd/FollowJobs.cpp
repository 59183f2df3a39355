#include "battle/crowd/FollowJobs.h"

#include <bit>
#include <cfloat>
#include <numeric>

#include "battle/crowd/CrowdHelpers.h"
#include "core/profiling/ProfilerSample.h"
#include "engine/jobs/Jobs.h"
#include "engine/math/Numbers.h"
#include "engine/navigation/FreeDirectionFinder.h"
#include "engine/navigation/NavMesh.h"

namespace Quillory {

namespace {

/// Returns the cell that contains the coordinate. Rounds towards zero, so cell 0 is twice as wide as the others.
int32_t CellOf(float coordinate) {
    constexpr double kMaxCell = 1e9;
    return ToInt(std::clamp<double>(coordinate / FollowJobs::SpatialPartitioningCellRadius, -kMaxCell, kMaxCell));
}

uint32_t GetCellHash(int32_t x, int32_t z) {
    return 0xA9D919BFu - 2085256649u * static_cast<uint32_t>(x) - 2093072855u * static_cast<uint32_t>(z);
}

uint32_t CellHashAt(const Vector3& position) {
    return GetCellHash(CellOf(position.x), CellOf(position.z));
}

Vector3 UnitOrZero(const Vector3& vector) {
    return vector.SquaredLength() > FLT_MIN ? vector / vector.Length() : Vector3();
}

/// Maximum distance, in metres, for the first search for the navigation mesh. It is short, because nearly all agents
/// are already on the mesh, and a wider search takes longer.
constexpr float kOnMesh = 0.001f;

NavLocation MapOnto(const NavMesh& mesh, const Vector3& position, const Vector3& box) {
    const NavLocation location = mesh.NearestInBox(position, {0, kOnMesh, 0});
    return location ? location : mesh.NearestInBox(position, box);
}

bool Walks(const FollowJobs::Agent& agent) {
    return agent.data.Speed > 0 && !agent.data.IsStopped(agent.position);
}

bool IsObstacle(const FollowJobs::Agent& agent) {
    return !agent.dead && !Crowd::IsParked(agent.position);
}

}  // namespace

void FollowJobs::Schedule(size_t agentPerJob) {
    const auto chain = [&](const char* name, size_t count, const Delegate<void(size_t, size_t)>& job) {
        const ProfilerSample sample(name);
        mLast = Jobs::ScheduleRanges(count, agentPerJob, job, mLast);
    };
    chain("MJS.ReadTransform", agents.size(), Bind<&FollowJobs::FindPosOnNavMeshJob>(this));
    if (avoids) {
        chain("MJS.SpatialPartitioning", 1, Bind<&FollowJobs::SpatialPartitioningJob>(this));
        chain("MJS.LocalAvoidance", agents.size(), Bind<&FollowJobs::LocalAvoidanceJob>(this));
    } else {
        chain("MJS.DirectMove", agents.size(), Bind<&FollowJobs::DirectMoveJob>(this));
    }
    chain("MJS.Transform", agents.size(), Bind<&FollowJobs::TransformJob>(this));
}

void FollowJobs::FindPosOnNavMeshJob(size_t from, size_t to) {
    constexpr float r = NavMeshQueryRadius;
    if (!mesh) return;
    for (Agent& agent : std::span(agents).subspan(from, to - from)) {
        if (Crowd::IsParked(agent.position)) continue;
        const Vector3 box{agent.data.disableNavMeshMap ? 0 : r, r / 2, r};
        if (const NavLocation found = MapOnto(*mesh, agent.position, box)) agent.position = found.position;
    }
}

size_t FollowJobs::BucketOf(uint32_t cellHash) const {
    return (cellHash >> 12) & (mBuckets.size() - 2);
}

/// Sorts the agents into buckets. Uses a single thread, because splitting up the work would cost more than it saves.
void FollowJobs::SpatialPartitioningJob(size_t, size_t) {
    mBuckets.assign(std::bit_ceil(agents.size() * 2) + 1, 0);
    mNeighbours.resize(agents.size());
    for (const Agent& agent : agents) {
        if (IsObstacle(agent)) ++mBuckets[BucketOf(CellHashAt(agent.position))];
    }
    std::partial_sum(mBuckets.begin(), mBuckets.end(), mBuckets.begin());
    for (uint32_t slot = 0; slot < agents.size(); ++slot) {
        const Agent& agent = agents[slot];
        if (!IsObstacle(agent)) continue;
        const uint32_t hash = CellHashAt(agent.position);
        mNeighbours[--mBuckets[BucketOf(hash)]] = {agent.position, agent.data.Radius, hash, slot};
    }
}

void FollowJobs::LocalAvoidanceJob(size_t from, size_t to) {
    for (size_t slot = from; slot < to; ++slot) {
        Agent& agent = agents[slot];
        if (Crowd::IsParked(agent.position) || !Walks(agent)) continue;
        Vector3 desired = UnitOrZero(agent.data.Destination - agent.position);
        desired.y = 0;
        const bool nearPlayer = Distance(agent.position, playerPos) <= CheckAvoidDistance;
        agent.impulse = (nearPlayer ? desired : GetAvoid(slot, desired)) * agent.data.Speed;
    }
}

Vector3 FollowJobs::GetAvoid(size_t slot, const Vector3& desired) const {
    if (!(desired.SquaredLength() > 0)) return {};
    const Agent& agent = agents[slot];
    thread_local FreeDirectionFinder finder;
    finder.Restart(agent.position, desired, agent.data.Radius,
                   std::min(SonarRadius, Distance(agent.position, agent.data.Destination)));
    const bool touches =
        AddNeighbours(slot, agent.position + desired * (agent.velocity.Length() * 2 * deltaTime), finder);
    finder.BlockCone(-agent.velocity, SonarCutBackVisionAngle * kDegreesToRadians);
    return finder.FreeDirection().value_or(TightFormation && !touches ? desired : Vector3());
}

bool FollowJobs::AddNeighbours(size_t slot, const Vector3& next, FreeDirectionFinder& finder) const {
    const Vector3& at = agents[slot].position;
    const float radius = agents[slot].data.Radius;
    const int32_t firstZ = CellOf(at.z - SonarRadius), lastZ = CellOf(at.z + SonarRadius) + 1;
    bool isTouching = false;
    for (int32_t x = CellOf(at.x - SonarRadius), lastX = CellOf(at.x + SonarRadius) + 1; x <= lastX; ++x) {
        for (int32_t z = firstZ; z <= lastZ; ++z) {
            const uint32_t hash = GetCellHash(x, z);
            const size_t bucket = BucketOf(hash);
            for (uint32_t i = mBuckets[bucket]; i < mBuckets[bucket + 1]; ++i) {
                const Neighbour& other = mNeighbours[i];
                if (other.cellHash != hash || other.slot == slot) continue;
                finder.AddNeighbour(other.position, other.radius);
                const Vector2 apart{next.x - other.position.x, next.z - other.position.z};
                isTouching |= apart.SquaredLength() < (radius + other.radius) * (radius + other.radius);
            }
        }
    }
    return isTouching;
}

void FollowJobs::DirectMoveJob(size_t from, size_t to) {
    for (Agent& agent : std::span(agents).subspan(from, to - from)) {
        if (Crowd::IsParked(agent.position) || !Walks(agent)) continue;
        agent.impulse = UnitOrZero(agent.data.Destination - agent.position) * agent.data.Speed;
    }
}

void FollowJobs::TransformJob(size_t from, size_t to) {
    constexpr float r = NavMeshQueryRadius;
    for (Agent& agent : std::span(agents).subspan(from, to - from)) {
        if (Crowd::IsParked(agent.position)) continue;
        Move(agent);
        const float side = agent.data.disableNavMeshMap ? 0 : r;
        const NavLocation found = mesh ? MapOnto(*mesh, agent.position, {side, r / 2, side}) : NavLocation();
        if (!found) continue;
        agent.position = found.position;
        agent.location = graph.Nearest(agent.position, kOnMesh);
        if (!agent.location) agent.location = graph.Nearest(agent.position, r);
    }
}

void FollowJobs::Move(Agent& agent) const {
    Vector3& velocity = agent.velocity;
    velocity = Walks(agent) ? LerpUnclamped(velocity, agent.impulse, deltaTime * agent.data.Acceleration) : Vector3();
    if (!(velocity.SquaredLength() > FLT_EPSILON)) return;
    agent.position += ClampMagnitude(velocity * deltaTime, Distance(agent.position, agent.data.Destination));
    agent.rotation = Slerp(agent.rotation, Quaternion::LookRotation(velocity), deltaTime * agent.data.TurnSpeed);
}

}  // namespace Quillory
