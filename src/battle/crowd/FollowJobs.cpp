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
constexpr float kShortDistance = 0.001f;

/// Returns the point on the mesh that is nearest to `position`. `box` is the maximum distance on each axis.
NavLocation MapOnto(const NavMesh& mesh, const Vector3& position, const Vector3& box) {
    const NavLocation location = mesh.NearestInBox(position, {0, kShortDistance, 0});
    return location ? location : mesh.NearestInBox(position, box);
}

/// Returns whether the agent is on its way to its destination.
bool Walks(const FollowJobs::Agent& agent) {
    return agent.data.Speed > 0 && !agent.data.IsStopped(agent.position);
}

/// Returns whether other agents must avoid this agent.
bool IsAliveOnMap(const FollowJobs::Agent& agent) {
    return !agent.dead && !Crowd::IsWaitingOutsideMap(agent.position);
}

}  // namespace

void FollowJobs::Schedule(size_t agentPerJob) {
    // Adds a job that starts when the last one has finished.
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

/// Moves agents that have left the navigation mesh back to it.
void FollowJobs::FindPosOnNavMeshJob(size_t from, size_t to) {
    constexpr float r = NavMeshQueryRadius;
    if (!mesh) return;
    for (Agent& agent : std::span(agents).subspan(from, to - from)) {
        if (Crowd::IsWaitingOutsideMap(agent.position)) continue;
        // An agent that walks over an edge (`disableNavMeshMap`) must not be moved back to the edge. Don't set the
        // reach in the z direction to 0 as well: that would change how monsters fall over edges.
        const float reachX = agent.data.disableNavMeshMap ? 0 : r;
        const Vector3 box{reachX, r / 2, r};
        if (const NavLocation found = MapOnto(*mesh, agent.position, box)) agent.position = found.position;
    }
}

size_t FollowJobs::BucketOf(uint32_t cellHash) const {
    // The number of buckets is a power of two. `mBuckets` has one more element.
    const size_t bucketCount = mBuckets.size() - 1;
    return (cellHash >> 12) & (bucketCount - 1);
}

/// Sorts the agents into buckets. Uses a single thread, because splitting up the work would cost more than it saves.
void FollowJobs::SpatialPartitioningJob(size_t, size_t) {
    // With twice as many buckets as agents, cells rarely share a bucket. `BucketOf` needs a power of two.
    const size_t bucketCount = std::bit_ceil(agents.size() * 2);
    mBuckets.assign(bucketCount + 1, 0);
    mNeighbours.resize(agents.size());

    // This is a counting sort. First count the agents in each bucket. The sum of the counts up to a bucket is then the
    // end of this bucket in `mNeighbours`.
    for (const Agent& agent : agents) {
        if (IsAliveOnMap(agent)) ++mBuckets[BucketOf(CellHashAt(agent.position))];
    }
    std::partial_sum(mBuckets.begin(), mBuckets.end(), mBuckets.begin());

    // Fill each bucket from its end to its start. Afterwards, `mBuckets` contains the starts of the buckets. The
    // additional last element doesn't change: it is the end of the last bucket.
    for (uint32_t slot = 0; slot < agents.size(); ++slot) {
        const Agent& agent = agents[slot];
        if (!IsAliveOnMap(agent)) continue;
        const uint32_t hash = CellHashAt(agent.position);
        uint32_t& firstInBucket = mBuckets[BucketOf(hash)];
        --firstInBucket;
        mNeighbours[firstInBucket] = {
            .position = agent.position, .radius = agent.data.Radius, .cellHash = hash, .slot = slot};
    }
}

/// Chooses the velocity with which each agent wants to walk, so that the agents don't run into each other.
void FollowJobs::LocalAvoidanceJob(size_t from, size_t to) {
    for (size_t slot = from; slot < to; ++slot) {
        Agent& agent = agents[slot];
        if (Crowd::IsWaitingOutsideMap(agent.position) || !Walks(agent)) continue;
        Vector3 desired = UnitOrZero(agent.data.Destination - agent.position);
        desired.y = 0;
        // Close to the player, the agents crowd together: they head straight for their destinations.
        const bool nearPlayer = Distance(agent.position, playerPos) <= CheckAvoidDistance;
        agent.wantedVelocity = (nearPlayer ? desired : GetAvoid(slot, desired)) * agent.data.Speed;
    }
}

Vector3 FollowJobs::GetAvoid(size_t slot, const Vector3& desired) const {
    constexpr float kFramesAhead = 2;
    const bool hasDirection = desired.SquaredLength() > 0;
    if (!hasDirection) return {};
    const Agent& agent = agents[slot];
    thread_local FreeDirectionFinder finder;
    finder.Restart(agent.position, desired, agent.data.Radius,
                   std::min(SonarRadius, Distance(agent.position, agent.data.Destination)));

    const Vector3 next = agent.position + desired * (agent.velocity.Length() * kFramesAhead * deltaTime);
    const bool touches = AddNeighbours(slot, next, finder);
    // Agents never turn back.
    finder.BlockCone(-agent.velocity, SonarCutBackVisionAngle * kDegreesToRadians);

    // If all directions are blocked, the agent stops. In a tight formation, it only stops before it touches another
    // agent.
    const bool canSqueezeThrough = TightFormation && !touches;
    return finder.FreeDirection().value_or(canSqueezeThrough ? desired : Vector3());
}

bool FollowJobs::AddNeighbours(size_t slot, const Vector3& next, FreeDirectionFinder& finder) const {
    const Vector3& at = agents[slot].position;
    const float radius = agents[slot].data.Radius;
    // Visit the cells within `SonarRadius`, and one more in the positive directions. Don't change this range: monsters
    // would avoid each other differently.
    const int32_t firstX = CellOf(at.x - SonarRadius), lastX = CellOf(at.x + SonarRadius) + 1;
    const int32_t firstZ = CellOf(at.z - SonarRadius), lastZ = CellOf(at.z + SonarRadius) + 1;
    bool isTouching = false;
    for (int32_t x = firstX; x <= lastX; ++x) {
        for (int32_t z = firstZ; z <= lastZ; ++z) {
            const uint32_t hash = GetCellHash(x, z);
            const size_t bucket = BucketOf(hash);
            const uint32_t begin = mBuckets[bucket], end = mBuckets[bucket + 1];
            for (uint32_t i = begin; i < end; ++i) {
                const Neighbour& other = mNeighbours[i];
                // Several cells can share a bucket.
                const bool isInOtherCell = other.cellHash != hash, isSameAgent = other.slot == slot;
                if (isInOtherCell || isSameAgent) continue;
                finder.AddNeighbour(other.position, other.radius);
                const Vector2 apart{next.x - other.position.x, next.z - other.position.z};
                isTouching |= apart.SquaredLength() < (radius + other.radius) * (radius + other.radius);
            }
        }
    }
    return isTouching;
}

/// Makes the agents head straight for their destinations, without avoiding each other.
void FollowJobs::DirectMoveJob(size_t from, size_t to) {
    for (Agent& agent : std::span(agents).subspan(from, to - from)) {
        if (Crowd::IsWaitingOutsideMap(agent.position) || !Walks(agent)) continue;
        agent.wantedVelocity = UnitOrZero(agent.data.Destination - agent.position) * agent.data.Speed;
    }
}

/// Moves the agents, and keeps them on the navigation mesh.
void FollowJobs::TransformJob(size_t from, size_t to) {
    constexpr float r = NavMeshQueryRadius;
    for (Agent& agent : std::span(agents).subspan(from, to - from)) {
        if (Crowd::IsWaitingOutsideMap(agent.position)) continue;
        Move(agent);
        // An agent that walks over an edge to fall down must not be moved back to the edge. So only search straight
        // above and below it.
        const float side = agent.data.disableNavMeshMap ? 0 : r;
        const NavLocation found = mesh ? MapOnto(*mesh, agent.position, {side, r / 2, side}) : NavLocation();
        // Without a location, `AIAgentsFollowJobSystem` searches for one when it applies the results.
        if (!found) continue;
        agent.position = found.position;

        // Also find the agent's location in the graph of the path finder. A search over a short distance is faster, and
        // nearly always finds it.
        agent.location = graph.Nearest(agent.position, kShortDistance);
        if (!agent.location) agent.location = graph.Nearest(agent.position, r);
    }
}

/// Accelerates the agent towards the velocity chosen by the previous job, then moves and turns it. The agent never
/// walks farther than its destination.
void FollowJobs::Move(Agent& agent) const {
    Vector3& velocity = agent.velocity;
    const float fraction = deltaTime * agent.data.Acceleration;
    velocity = Walks(agent) ? LerpUnclamped(velocity, agent.wantedVelocity, fraction) : Vector3();
    const bool isMoving = velocity.SquaredLength() > FLT_EPSILON;
    if (!isMoving) return;
    agent.position += ClampMagnitude(velocity * deltaTime, Distance(agent.position, agent.data.Destination));
    agent.rotation = Slerp(agent.rotation, Quaternion::LookRotation(velocity), deltaTime * agent.data.TurnSpeed);
}

}  // namespace Quillory
