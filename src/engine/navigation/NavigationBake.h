#pragma once

#include "engine/navigation/NavMeshData.h"

namespace Quillory {

class NavMesh;

/// Gives its scene a navigation mesh while it is enabled. The packer bakes that from the solid colliders without a
/// body, the `NavigationArea`s and the `NavigationLink`s of the scene.
class NavigationBake final : public Component {
public:
    // In metres.
    float agentRadius = 0.3f;
    float agentHeight = 1.8f;
    float stepHeight = 0.4f;
    /// In degrees.
    float maxSlope = 45;
    /// The grain of the mesh. Time and memory grow with the number of cells.
    float cellSize = 0.15f;
    /// The names of the layers whose colliders count.
    std::vector<std::string> layers{"Default", "Ground", "Ground_NoFlare", "Decorate", "Car"};

    /// For a scene that is made in code: bakes all loaded objects now. False, and an error line, when that fails.
    bool Bake();
    /// The mesh for these objects and all below them. Throws `Error` with the reason.
    NavMeshData BakeFrom(std::span<SceneObject* const> roots) const;

    FIELDS(NavigationBake, agentRadius, agentHeight, stepHeight, maxSlope, cellSize, layers, mBaked)

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    NavMeshData mBaked;
    std::shared_ptr<const NavMesh> mMesh;
};

/// Marks the ground within a box, which may be turned about the vertical, as an area.
class NavigationArea final : public Component {
public:
    /// "DynamicArea1" to "DynamicArea4" or "Not Walkable". Where two overlap the later one holds.
    std::string area = "DynamicArea1";
    Vector3 center;
    Vector3 size = Vector3::One();

    FIELDS(NavigationArea, area, center, size)
};

/// Joins two places of the mesh, given in the axes of its object.
class NavigationLink final : public Component {
public:
    Vector3 start, end;
    bool bothWays = true;

    FIELDS(NavigationLink, start, end, bothWays)
};

}  // namespace Quillory
