#pragma once

#include <algorithm>
#include <span>
#include <vector>

#include "engine/math/Quaternion.h"
#include "engine/physics/Physics.h"

// The steps of finding what a camera sees by rays. Each touches only what it is given, so it may run on any thread.
namespace Quillory {

/// Makes one ray a call, from the camera along the next of its directions.
struct CreateRayCommandsJob {
    Vector3 position;
    Quaternion rotation;
    size_t dirsOffsetIdx = 0;
    /// The directions of the rays in the camera's space.
    std::span<const Vector3> rayDirs;
    uint32_t mask = ~0u;
    std::span<CastCommand> rayCommands;

    void Execute(size_t index) const {
        rayCommands[index] = {position, rotation * rayDirs[index + dirsOffsetIdx], 100, 0, mask};
    }
};

/// Makes the objects that were hit visible from now on.
struct ComputeResultsJob {
    std::vector<int32_t>& visibleObjects;
    std::span<const int32_t> hittedObjects;
    /// For each visible object, the seconds since its last hit.
    std::vector<float>& timers;

    void Execute() const {
        for (const int32_t id : hittedObjects) {
            const size_t place = std::ranges::find(visibleObjects, id) - visibleObjects.begin();
            if (place == visibleObjects.size()) visibleObjects.push_back(id);
            timers.resize(visibleObjects.size());
            timers[place] = 0;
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
