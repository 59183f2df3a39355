#pragma once

#include <vector>

#include "ecs/world/GameComponents.h"
#include "engine/math/Vector.h"

namespace Quillory {

class PhysicsMoverProxy;

/// A moving platform: its way there and back, and its place on it.
class PhysicsMoverComponent final : public IComponent {
public:
    struct PathPoint {
        Vector3 kPos;
        /// How far the point lies from the start: as a part of the round trip, and in metres.
        float fStep = 0, fPathLength = 0;
    };

    int32_t Index = 0;
    /// How far the platform is on its round trip, 0 to 1.
    float PathStep = 0;
    float PathLength = 0;
    /// The milliseconds for which the platform has travelled by itself.
    int64_t ClientTime = 0;
    /// The place of the platform; zero without a path.
    Vector3 CurrentPos;
    std::vector<PathPoint> PathPointList;

    /// Takes over the path and the speed. False, and an error line, for a platform without a path.
    bool InitPhysicsMover(const PhysicsMoverProxy& proxy);
    /// Moves the platform to this part of the round trip. Outside 0 to below 1 it stays where it is.
    void UpdatePathStep(float step);
    /// Moves the platform on. False when it cannot travel.
    bool MoveAlongPath(float seconds);
    void UpdatePos(float seconds);

private:
    void InitPath(std::vector<Vector3> places);
    size_t _findSegementIndex(float step) const;

    float m_fMoveSpeed = 0;
};

}  // namespace Quillory
