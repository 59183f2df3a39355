#pragma once

#include <algorithm>
#include <span>
#include <vector>

#include "engine/math/Quaternion.h"
#include "engine/physics/Physics.h"

// Jobs that cast rays to determine what a camera sees. Each job only uses the data passed to it, so it can run on any
// thread.
namespace Quillory {

/// `Execute` creates a single ray, which starts at the camera's position.
struct CreateRayCommandsJob {
    Vector3 position;
    Quaternion rotation;
    size_t dirsOffsetIdx = 0;
    /// Directions of the rays in camera space.
    std::span<const Vector3> rayDirs;
    uint32_t mask = ~0u;
    std::span<CastCommand> rayCommands;

    void Execute(size_t index) const {
        rayCommands[index] = {position, rotation * rayDirs[index + dirsOffsetIdx], 100, 0, mask};
    }
};

/// Adds the objects that were hit to the visible ones, and resets their timers.
struct ComputeResultsJob {
    std::vector<int32_t>& visibleObjects;
    std::span<const int32_t> hittedObjects;
    /// For each visible object, the seconds since it was last hit by a ray.
    std::vector<float>& timers;

    void Execute() const {
        for (const int32_t id : hittedObjects) {
            const size_t index = std::ranges::find(visibleObjects, id) - visibleObjects.begin();
            if (index == visibleObjects.size()) visibleObjects.push_back(id);
            timers.resize(visibleObjects.size());
            timers[index] = 0;
        }
    }
};

struct UpdateTimersJob {
    std::span<float> timers;
    float deltaTime = 0;

    void Execute() const {
        for (float& timer : timers) timer += deltaTime;
    }
};

}  // namespace Quillory
