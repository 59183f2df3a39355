#pragma once

#include <string_view>

#include "engine/navigation/NavMesh.h"

namespace Quillory {

/// Questions to the navigation mesh of the loaded scene; without one nothing is found. Main thread only: a job takes
/// the mesh or a `NavMeshQuery` with it.
class Navigation {
public:
    /// Of several the one that was added last.
    static std::shared_ptr<const NavMesh> Mesh();
    static void Add(std::shared_ptr<const NavMesh> mesh);
    static void Remove(const std::shared_ptr<const NavMesh>& mesh);

    /// -1 for an unknown name.
    static int AreaFromName(std::string_view name);

    static NavLocation SamplePosition(const Vector3& centre, float radius, uint32_t areas = kAllAreas);
    /// Where something that stands or aims at this place, up to two metres off, is on the mesh.
    static NavLocation Locate(const Vector3& place, uint32_t areas = kAllAreas);
    /// True for a complete or a partial path.
    static bool CalculatePath(const Vector3& from, const Vector3& to, const NavFilter& filter, NavPath& path);
};

}  // namespace Quillory
