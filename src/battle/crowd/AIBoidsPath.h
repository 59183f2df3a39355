#pragma once

#include <span>
#include <vector>

#include "engine/navigation/CrowdGraph.h"
#include "engine/navigation/NavPath.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// The result of a path search.
struct CrowdPath {
    enum Outcome {
        /// The search didn't take place, because its start was invalid. The caller should keep its previous path.
        Skipped,
        Found,
        Failed,
    };

    Outcome outcome = Skipped;
    /// Corners of the path. Contains the goal, but not the start.
    std::vector<Vector3> corners;
};

/// The path of a monster: a list of corners. Attached to the same object as the monster's agent.
class AIBoidsPath final : public Component {
public:
    Vector3 Destination;
    /// Game time of the last search, in seconds.
    double LastFindPathTime = 0;
    std::vector<Vector3> Points;
    std::vector<CrowdLocation> Stops;
    size_t CurrentPointIndex = 0;

    bool Finished() const { return CurrentPointIndex >= Points.size(); }
    const Vector3& GetCurrentPos() const { return Finished() ? Destination : Points[CurrentPointIndex]; }
    /// If the current corner is closer than `reach`, advances to the next corner and returns true.
    bool Advance(const Vector3& agentPos, float reach);

    /// Resets the path for the next monster that uses this pooled model.
    void OnInit();
    void Clear();
    /// Replaces the path with a single corner, which is also the destination.
    void HeadStraightFor(const Vector3& point);
    void InitFromWayPoints(std::span<const Vector3> corners);
    void InitFromWayPoints(std::span<const NavLocation> corners);
    /// Copies the corners of a path. Does nothing if the search failed.
    void InitFromGraphPath(const CrowdPath& path);
    /// Copies the corners of a path. Rejects a path with more than 255 corners.
    void InitFromNavPath(const NavPath& path);

    void Draw() const;
};

}  // namespace Quillory
