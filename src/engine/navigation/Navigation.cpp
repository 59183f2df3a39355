/*
 * Answers navigation questions from the mesh that was added last. Each added mesh gets its own
 * query object in a list held by the runtime state, so removing the newest makes the one before it
 * current again. A path search first places both ends on the mesh, then runs on the same query
 * object.
 */
#include "engine/navigation/Navigation.h"

#include <cassert>

#include "engine/base/Runtime.h"
#include "engine/base/Thread.h"
#include "engine/navigation/NavMeshQuery.h"

namespace Quillory {

namespace {

// A name's position is the number that `AreaFromName` returns, so reordering the entries would
// renumber the areas: "Jump" is 2.
constexpr std::string_view kAreaNames[kNavAreaCount] = {"Walkable",     "Not Walkable", "Jump",        "DynamicArea1",
                                                        "DynamicArea2", "DynamicArea3", "DynamicArea4"};
constexpr Vector3 kLocatingBox{2, 2, 2};

struct LoadedMeshes {
    std::vector<std::unique_ptr<NavMeshQuery>> queries;

    static auto& All() {
        assert(OnMainThread());
        return Runtime::State<LoadedMeshes>().queries;
    }
    static NavMeshQuery* Newest() { return All().empty() ? nullptr : All().back().get(); }
};

}  // namespace

std::shared_ptr<const NavMesh> Navigation::Mesh() {
    const NavMeshQuery* query = LoadedMeshes::Newest();
    return query ? query->Mesh() : nullptr;
}

void Navigation::Add(std::shared_ptr<const NavMesh> mesh) {
    if (mesh) LoadedMeshes::All().push_back(std::make_unique<NavMeshQuery>(std::move(mesh)));
}

void Navigation::Remove(const std::shared_ptr<const NavMesh>& mesh) {
    // Compares pointers, not contents, so an equal copy of the mesh stays. A mesh that was added
    // twice loses both entries.
    std::erase_if(LoadedMeshes::All(), [&](const auto& query) { return query->Mesh() == mesh; });
}

int Navigation::AreaFromName(std::string_view name) {
    const auto* found = std::ranges::find(kAreaNames, name);
    return found == std::end(kAreaNames) ? -1 : static_cast<int>(found - kAreaNames);
}

NavLocation Navigation::SamplePosition(const Vector3& centre, float radius, uint32_t areas) {
    const NavMeshQuery* query = LoadedMeshes::Newest();
    return query ? query->Mesh()->NearestInRadius(centre, radius, areas) : NavLocation();
}

NavLocation Navigation::Locate(const Vector3& position, uint32_t areas) {
    const NavMeshQuery* query = LoadedMeshes::Newest();
    return query ? query->MapLocation(position, kLocatingBox, areas) : NavLocation();
}

bool Navigation::CalculatePath(const Vector3& from, const Vector3& to, const NavFilter& filter, NavPath& path) {
    // Cleared first, so that no old path is left when there is no mesh.
    path.Clear();
    NavMeshQuery* query = LoadedMeshes::Newest();
    return query && query->FindPath(Locate(from, filter.areas), Locate(to, filter.areas), filter, path);
}

}  // namespace Quillory
