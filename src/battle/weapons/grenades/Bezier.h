#pragma once

#include <vector>

#include "core/managers/Singleton.h"
#include "engine/base/Delegate.h"
#include "engine/math/Vector.h"

namespace Quillory {

struct JobHandleData;

/// Samples a quadratic Bézier curve from p1 to p3 with the control point p2. The first sample is one step after p1, the
/// last one is p3.
class Bezier : public Singleton<Bezier> {
public:
    using Points = std::vector<Vector3>;
    static constexpr size_t posCount = 50;

    Points GetBezier(const Vector3& p1, const Vector3& p2, const Vector3& p3);
    /// Samples the curve in a job. Calls `callback` late in the same frame; its first argument is only valid during the
    /// call.
    void GetBezierSysn(OwnedDelegate<void(JobHandleData&, Points)> callback, const Vector3& p1, const Vector3& p2,
                       const Vector3& p3);

    /// Puts an unneeded list into the cache, so that its memory can be reused.
    void PushCatch(Points points) { posCatch.push_back(std::move(points)); }
    /// Takes a list out of the cache, or creates one.
    Points PopCatch();

private:
    std::vector<Points> posCatch;
};

}  // namespace Quillory
