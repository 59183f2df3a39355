#pragma once

#include <vector>

#include "ecs/world/GameComponents.h"
#include "engine/math/Vector.h"

namespace Quillory {

class PhysicsMoverProxy;

/// A platform that moves back and forth: its path, and its position on that path.
class PhysicsMoverComponent final : public IComponent {
public:
    struct PathPoint {
        Vector3 kPos;
        /// Distance that the platform has covered when it reaches this point on its way to the end of the path and
        /// back. `fPathLength` is in metres, `fStep` is a fraction of the whole way.
        float fStep = 0, fPathLength = 0;
    };

    int32_t Index = 0;
    /// The platform's position on its way to the end of the path and back: 0 at the start, 0.5 at the end of the path.
    float PathStep = 0;
    float PathLength = 0;
    /// Milliseconds for which the platform has moved without data from the server.
    int64_t ClientTime = 0;
    /// The platform's position; zero if it has no path.
    Vector3 CurrentPos;
    std::vector<PathPoint> PathPointList;

    /// Copies the path and the speed. Logs an error and returns false if the platform has no path.
    bool InitPhysicsMover(const PhysicsMoverProxy& proxy);
    /// Sets `PathStep` and moves the platform there. Outside [0, 1), the platform doesn't move.
    void UpdatePathStep(float step);
    /// Moves the platform along its path for the given time. Returns false if it can't move.
    bool MoveAlongPath(float seconds);
    void UpdatePos(float seconds);

private:
    /// Sets the path, and moves the platform to its start. `positions` are the points from the start to the end of the
    /// path; there must be at least one.
    void InitPath(std::vector<Vector3> positions);
    /// Returns the index of the last point that the platform has passed at `step`, a value of `PathStep`.
    size_t _findSegementIndex(float step) const;

    float m_fMoveSpeed = 0;
};

}  // namespace Quillory
