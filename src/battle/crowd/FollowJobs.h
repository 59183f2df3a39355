#pragma once

#include <memory>
#include <vector>

#include "battle/movement/MassAgentData.h"
#include "engine/jobs/Job.h"
#include "engine/math/Quaternion.h"
#include "engine/navigation/CrowdGraph.h"

namespace Quillory {

class NavMesh;
class FreeDirectionFinder;

/// Moves the whole crowd by one step, in several jobs. The jobs only work on the copies in `agents`: they put the
/// agents on the navigation mesh, steer them around each other, and move them. Don't access any member between
/// `Schedule` and `Complete`. Reuse this object for each step, because it keeps its buffers.
class FollowJobs {
public:
    /// Agents avoid other agents within `SonarRadius` metres. They never turn back: directions within
    /// `SonarCutBackVisionAngle` degrees of straight backwards are excluded.
    static constexpr float SonarRadius = 1.5f, SonarCutBackVisionAngle = 90;
    static constexpr float SpatialPartitioningCellRadius = 1.5f;
    static constexpr float NavMeshQueryRadius = 2;

    struct Agent {
        MassAgentData data;
        /// The agent's position, velocity and rotation. The jobs update these values.
        Vector3 position, velocity;
        Quaternion rotation;
        bool dead = false;
        /// Velocity towards which the agent accelerates.
        Vector3 wantedVelocity;
        /// Result of the step: the location on `graph` that the agent has reached.
        CrowdLocation location;
    };

    std::vector<Agent> agents;
    std::shared_ptr<const NavMesh> mesh;
    CrowdGraph graph;
    Vector3 playerPos;
    float deltaTime = 0;
    bool avoids = true;
    /// Agents closer to the player than this don't avoid each other. In metres.
    float CheckAvoidDistance = 2;
    /// Whether agents keep moving if other agents block all directions. If true, an agent then moves straight towards
    /// its destination until it touches another agent. If false, it stops.
    bool TightFormation = true;

    ~FollowJobs() { Complete(); }

    /// Starts the jobs. They run one after another, each on several threads with `agentPerJob` agents at a time.
    void Schedule(size_t agentPerJob);
    void Complete() { std::exchange(mLast, {}).Complete(); }

private:
    /// An entry of the spatial hash with which an agent finds its neighbours. Agents in the same bucket of the hash are
    /// adjacent in `mNeighbours`.
    struct Neighbour {
        Vector3 position;
        float radius;
        uint32_t cellHash;
        uint32_t slot;
    };

    void FindPosOnNavMeshJob(size_t from, size_t to);
    void SpatialPartitioningJob(size_t, size_t);
    void LocalAvoidanceJob(size_t from, size_t to);
    void DirectMoveJob(size_t from, size_t to);
    void TransformJob(size_t from, size_t to);

    /// Returns the free direction that is closest to the direction `desired`. Zero if the agent must stop.
    Vector3 GetAvoid(size_t slot, const Vector3& desired) const;
    /// Adds the neighbours of the agent with the index `slot` to `finder`, which finds a free direction. Returns
    /// whether the agent would touch a neighbour if it moved to `next`.
    bool AddNeighbours(size_t slot, const Vector3& next, FreeDirectionFinder& finder) const;
    void Move(Agent& agent) const;
    size_t BucketOf(uint32_t cellHash) const;

    std::vector<Neighbour> mNeighbours;
    /// Index in `mNeighbours` at which each bucket starts. A bucket ends where the next one starts; the last element is
    /// the end of the last bucket.
    std::vector<uint32_t> mBuckets;
    JobHandle mLast;
};

}  // namespace Quillory
