#include "engine/navigation/NavigationBake.h"

#include "engine/base/Debug.h"
#include "engine/navigation/NavMeshBaker.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Layers.h"

namespace Quillory {

namespace {

/// Maximum distance in metres between a link's end and the mesh, in addition to the agent's radius.
constexpr float kLinkReach = 0.5f;

template <class T>
std::vector<T*> EnabledBelow(std::span<SceneObject* const> roots) {
    std::vector<T*> found;
    for (const SceneObject* root : roots) {
        std::ranges::copy_if(root->GetComponentsInChildren<T>(), std::back_inserter(found), &T::Enabled);
    }
    return found;
}

uint32_t MaskOfNames(const std::vector<std::string>& names) {
    uint32_t mask = 0;
    for (const std::string& name : names) {
        const int layer = Layers::NameToLayer(name);
        if (layer < 0) throw Error("unknown layer " + name);
        mask |= 1u << layer;
    }
    return mask;
}

/// Converts a box to world space. Throws `Error` if its area is unknown, or if the box is too far away.
BakeZone ZoneOf(const NavigationArea& box) {
    BakeZone zone{.outline = {}, .bottom = INFINITY, .top = -INFINITY, .area = Navigation::AreaFromName(box.area)};
    if (zone.area < 0) throw Error(Format("{0}: there is no area {1}", box.Object().Name(), box.area));

    constexpr Vector3 kCorners[] = {{-1, 0, -1}, {-1, 0, 1}, {1, 0, 1}, {1, 0, -1}};
    for (const float height : {-1.0f, 1.0f}) {
        for (size_t i = 0; i < std::size(kCorners); ++i) {
            const Vector3 side = kCorners[i] + Vector3{0, height, 0};
            const Vector3 corner = box.GetTransform().TransformPoint(box.center + Scale(side, box.size / 2));
            const bool isInRange = corner.Length() < 1e6f;  // False for NaN, too.
            if (!isInRange) throw Error(box.Object().Name() + ": the area is too far from the origin");
            // The box may only be rotated around the vertical axis, so its upper corners are directly above the lower
            // ones. The height of the outline doesn't matter, so the second pass may overwrite the corners of the
            // first.
            zone.outline[i] = corner;
            zone.bottom = std::min(zone.bottom, corner.y);
            zone.top = std::max(zone.top, corner.y);
        }
    }
    return zone;
}

/// Returns the surfaces of all colliders on these layers that can't move.
std::vector<BakeSolid> FixedSolids(std::span<SceneObject* const> roots, uint32_t mask) {
    std::vector<BakeSolid> solids;
    for (const Collider* collider : EnabledBelow<Collider>(roots)) {
        const SceneObject& object = collider->Object();
        const bool isOnLayer = mask >> object.Layer() & 1;
        const bool canMove = object.GetComponentInParent<Rigidbody>() != nullptr;
        if (collider->IsTrigger() || !isOnLayer || canMove) continue;
        // All colliders except meshes are convex.
        const bool isConvex = !dynamic_cast<const MeshCollider*>(collider);
        solids.push_back({.surface = collider->Surface(), .convex = isConvex});
    }
    return solids;
}

/// Returns the nearest position on the mesh. Throws `Error` if it is farther away than `reach`.
Vector3 EndOnMesh(const NavigationLink& link, const Vector3& end, const NavMesh& mesh, float reach) {
    const NavLocation found = mesh.NearestInRadius(link.GetTransform().TransformPoint(end), reach);
    if (!found) throw Error(Format("the link {0} ends off the mesh", link.Object().Name()));
    return found.position;
}

}  // namespace

NavMeshData NavigationBake::BakeFrom(std::span<SceneObject* const> roots) const {
    const std::vector<BakeSolid> solids = FixedSolids(roots, MaskOfNames(layers));
    std::vector<BakeZone> zones;
    for (const NavigationArea* area : EnabledBelow<NavigationArea>(roots)) zones.push_back(ZoneOf(*area));
    NavMeshData data = BakeNavMesh(*this, solids, zones);

    // Place the ends of the links on the new mesh. Near a wall or ledge, the mesh may be `agentRadius` away, because it
    // keeps this distance.
    const float reach = agentRadius + kLinkReach;
    const NavMesh ground(data);
    for (const NavigationLink* link : EnabledBelow<NavigationLink>(roots)) {
        data.links.push_back(
            {EndOnMesh(*link, link->start, ground, reach), EndOnMesh(*link, link->end, ground, reach), link->bothWays});
    }
    return data;
}

bool NavigationBake::Bake() {
    try {
        mBaked = BakeFrom(SceneObject::Roots());
    } catch (const Error& error) {
        Debug::LogError("The navigation mesh of {0} cannot be baked: {1}", Object().Name(), error.what());
        return false;
    }
    // Replace the old mesh by the new one.
    OnDisable();
    if (IsActiveAndEnabled()) OnEnable();
    return true;
}

void NavigationBake::OnEnable() {
    if (mBaked.vertices.empty() && mBaked.indices.empty()) return;
    try {
        mMesh = std::make_shared<const NavMesh>(mBaked);
        Navigation::Add(mMesh);
    } catch (const Error& error) {
        Debug::LogError("The navigation mesh of {0} cannot be used: {1}", Object().Name(), error.what());
    }
}

void NavigationBake::OnDisable() {
    if (mMesh) Navigation::Remove(std::exchange(mMesh, nullptr));
}

REGISTER_COMPONENT(NavigationBake)
REGISTER_COMPONENT(NavigationArea)
REGISTER_COMPONENT(NavigationLink)

}  // namespace Quillory
