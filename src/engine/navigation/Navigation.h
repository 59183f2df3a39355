#pragma once

#include <string_view>

#include "engine/navigation/NavMesh.h"

namespace Quillory {

/// Queries on the loaded scene's navigation mesh. If there is no mesh, nothing is found. Main thread only; jobs must
/// use the mesh directly, or a `NavMeshQuery`.
class Navigation {
public:
    /// Returns the mesh that was added last, or null if there is none.
    static std::shared_ptr<const NavMesh> Mesh();
    static void Add(std::shared_ptr<const NavMesh> mesh);
    static void Remove(const std::shared_ptr<const NavMesh>& mesh);

    /// Returns -1 if the name is unknown.
    static int AreaFromName(std::string_view name);

    static NavLocation SamplePosition(const Vector3& centre, float radius, uint32_t areas = kAllAreas);
    /// Returns the point on the mesh that is nearest to `position`, at most two metres away along each axis.
    static NavLocation Locate(const Vector3& position, uint32_t areas = kAllAreas);
    /// Returns whether a complete or partial path was found.
    static bool CalculatePath(const Vector3& from, const Vector3& to, const NavFilter& filter, NavPath& path);
};

}  // namespace Quillory
