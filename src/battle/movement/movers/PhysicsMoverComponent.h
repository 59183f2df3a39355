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
        /// From the start: as a part of the round trip, and in metres.
        float fStep = 0, fPathLength = 0;
    };

    int32_t Index = 0;
    /// 0 to 1, of the round trip.
    float PathStep = 0;
    float PathLength = 0;
    /// The milliseconds for which it has travelled by itself.
    int64_t ClientTime = 0;
    /// Zero without a path.
    Vector3 CurrentPos;
    std::vector<PathPoint> PathPointList;

    /// False, and an error line, for one without a path.
    bool InitPhysicsMover(const PhysicsMoverProxy& proxy);
    /// Outside 0 to below 1 it stays where it is.
    void UpdatePathStep(float step);
    /// False when it cannot travel.
    bool MoveAlongPath(float seconds);
    void UpdatePos(float seconds);

private:
    void InitPath(std::vector<Vector3> places);
    size_t _findSegementIndex(float step) const;

    float m_fMoveSpeed = 0;
};

}  // namespace Quillory
