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

/// One step of the whole crowd, as a chain of jobs over copies of its agents: onto the mesh, into cells, around each
/// other, forward. Each job writes only the slots of its range. Nobody touches anything here between `Schedule` and
/// `Complete`; the buffers serve step after step.
class FollowJobs {
public:
    /// How far an agent looks, in metres; and what it does not see, in degrees to each side of straight behind.
    static constexpr float SonarRadius = 1.5f, SonarCutBackVisionAngle = 90;
    static constexpr float SpatialPartitioningCellRadius = 1.5f;
    static constexpr float NavMeshQueryRadius = 2;

    struct Agent {
        MassAgentData data;
        /// Where the agent is and how it moves and faces. These three are also the result.
        Vector3 position, velocity;
        Quaternion rotation;
        bool dead = false;
        /// The velocity that the agent wants, and where it ends on the graph.
        Vector3 impulse;
        CrowdLocation location;
    };

    std::vector<Agent> agents;
    std::shared_ptr<const NavMesh> mesh;
    CrowdGraph graph;
    Vector3 playerPos;
    float deltaTime = 0;
    bool avoids = true;
    /// Metres from the player within which nobody avoids others.
    float CheckAvoidDistance = 2;
    /// Whether one who is hemmed in goes on, as long as he touches nobody.
    bool TightFormation = true;

    ~FollowJobs() { Complete(); }

    void Schedule(size_t agentPerJob);
    void Complete() { std::exchange(mLast, {}).Complete(); }

private:
    /// An agent in a cell; those of a bucket lie side by side.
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

    Vector3 GetAvoid(size_t slot, const Vector3& wish) const;
    /// Adds an agent's neighbours to its sonar. True when one of them touches it at its next step.
    bool AddNeighbours(size_t slot, const Vector3& next, Sonar& sonar) const;
    void Move(Agent& agent) const;
    size_t BucketOf(uint32_t cellHash) const;

    std::vector<Neighbour> mNeighbours;
    /// Where each bucket begins in `mNeighbours`, and where the last ends.
    std::vector<uint32_t> mBuckets;
    JobHandle mLast;
};

}  // namespace Quillory
