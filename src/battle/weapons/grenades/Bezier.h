#pragma once

#include <vector>

#include "core/managers/Singleton.h"
#include "engine/base/Delegate.h"
#include "engine/math/Vector.h"

namespace Quillory {

struct JobHandleData;

/// Samples the quadratic curve from p1 towards p2 to p3: the first point lies one step behind p1, the last is p3.
class Bezier : public Singleton<Bezier> {
public:
    using Points = std::vector<Vector3>;
    static constexpr size_t posCount = 50;

    Points GetBezier(const Vector3& p1, const Vector3& p2, const Vector3& p3);
    /// Samples the curve in a job, whose end is told late in this frame. The record lasts for that call.
    void GetBezierSysn(OwnedDelegate<void(JobHandleData&, Points)> callback, const Vector3& p1, const Vector3& p2,
                       const Vector3& p3);

    /// Takes back a list that is done with, which then serves again.
    void PushCatch(Points points) { posCatch.push_back(std::move(points)); }
    Points PopCatch();

private:
    std::vector<Points> posCatch;
};

}  // namespace Quillory
