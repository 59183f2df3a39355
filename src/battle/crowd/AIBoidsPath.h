#pragma once

#include <span>
#include <vector>

#include "engine/navigation/CrowdGraph.h"
#include "engine/navigation/NavPath.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// The answer of a search.
struct CrowdPath {
    enum Outcome {
        /// The start is no location: the caller's path stays as it is.
        Skipped,
        Found,
        Failed,
    };

    Outcome outcome = Skipped;
    /// Without the start, up to the goal.
    std::vector<Vector3> corners;
};

/// Beside the agent of a monster: the corners on its way.
class AIBoidsPath final : public Component {
public:
    Vector3 Destination;
    /// The game time of the last search, in seconds.
    double LastFindPathTime = 0;
    std::vector<Vector3> Points;
    std::vector<CrowdLocation> Stops;
    size_t CurrentPointIndex = 0;

    bool Finished() const { return CurrentPointIndex >= Points.size(); }
    const Vector3& GetCurrentPos() const { return Finished() ? Destination : Points[CurrentPointIndex]; }
    /// Goes on to the next corner, if the current one is nearer than `reach`.
    bool Advance(const Vector3& agentPos, float reach);

    /// Begins anew for each monster that gets the pooled model.
    void OnInit();
    void Clear();
    /// Makes the point the path's destination and only corner.
    void HeadStraightFor(const Vector3& point);
    void InitFromWayPoints(std::span<const Vector3> corners);
    void InitFromWayPoints(std::span<const NavLocation> corners);
    /// Takes over a path; does nothing for one that was not found.
    void InitFromGraphPath(const CrowdPath& path);
    /// Takes over a path; one of more than 255 corners is refused.
    void InitFromNavPath(const NavPath& path);

    /// Draws the path into `DebugDraw`, for developers.
    void Draw() const;
};

}  // namespace Quillory
