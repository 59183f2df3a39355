#pragma once

#include <memory>
#include <vector>

#include "battle/movement/MassAgentData.h"
#include "engine/jobs/Job.h"
#include "engine/math/Quaternion.h"
#include "engine/navigation/CrowdGraph.h"

namespace Quillory {

class NavMesh;
class Sonar;

/// Moves the whole crowd by one step. A chain of jobs puts copies of the agents on the navigation mesh, sorts them into
/// cells, steers them around each other and moves them. Each job only writes to its own range of agents. Don't access
/// any member between `Schedule` and `Complete`. Reuse the object, because it keeps its buffers.
class FollowJobs {
public:
    /// Agents avoid others within `SonarRadius` metres. Directions within `SonarCutBackVisionAngle` degrees of straight
    /// backwards are blocked, so that agents never turn back.
    static constexpr float SonarRadius = 1.5f, SonarCutBackVisionAngle = 90;
    static constexpr float SpatialPartitioningCellRadius = 1.5f;
    static constexpr float NavMeshQueryRadius = 2;

    struct Agent {
        MassAgentData data;
        /// The agent's pose and velocity, which the jobs update.
        Vector3 position, velocity;
        Quaternion rotation;
        bool dead = false;
        /// Velocity towards which the agent accelerates.
        Vector3 impulse;
        /// Location of the agent on `graph` after the step.
        CrowdLocation location;
    };

    std::vector<Agent> agents;
    std::shared_ptr<const NavMesh> mesh;
    CrowdGraph graph;
    Vector3 playerPos;
    float deltaTime = 0;
    bool avoids = true;
    /// Distance from the player, in metres, within which agents don't avoid each other.
    float CheckAvoidDistance = 2;
    /// Whether a blocked agent keeps moving towards its destination until it would touch another agent.
    bool TightFormation = true;

    ~FollowJobs() { Complete(); }

    void Schedule(size_t agentPerJob);
    void Complete() { std::exchange(mLast, {}).Complete(); }

private:
    /// An agent in a cell. Cells are hashed into buckets, whose agents are adjacent in `mNeighbours`.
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

    Vector3 GetAvoid(size_t slot, const Vector3& desired) const;
    /// Adds an agent's neighbours to `sonar`. Returns whether one of them would touch the agent at `next`.
    bool AddNeighbours(size_t slot, const Vector3& next, Sonar& sonar) const;
    void Move(Agent& agent) const;
    size_t BucketOf(uint32_t cellHash) const;

    std::vector<Neighbour> mNeighbours;
    /// Start of each bucket in `mNeighbours`, followed by the end of the last one.
    std::vector<uint32_t> mBuckets;
    JobHandle mLast;
};

}  // namespace Quillory
