#pragma once

#include "engine/navigation/NavMeshData.h"

namespace Quillory {

class NavMesh;

/// Provides the scene's navigation mesh while it is enabled. The packer bakes the mesh from the scene's solid colliders
/// without a rigidbody, its `NavigationArea`s and its `NavigationLink`s.
class NavigationBake final : public Component {
public:
    // Size of the agent in metres. It can climb steps up to `stepHeight`.
    float agentRadius = 0.3f;
    float agentHeight = 1.8f;
    float stepHeight = 0.4f;
    /// Steepest slope that the agent can walk on, in degrees.
    float maxSlope = 45;
    /// Resolution of the mesh in metres. Time and memory for baking grow with the number of cells.
    float cellSize = 0.15f;
    /// Names of the layers whose colliders are included.
    std::vector<std::string> layers{"Default", "Ground", "Ground_NoFlare", "Decorate", "Car"};

    /// Bakes all loaded objects now, for scenes created in code. If that fails, logs an error and returns false.
    bool Bake();
    /// Bakes the given objects and everything below them. Throws `Error` on failure.
    NavMeshData BakeFrom(std::span<SceneObject* const> roots) const;

    FIELDS(NavigationBake, agentRadius, agentHeight, stepHeight, maxSlope, cellSize, layers, mBaked)

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    NavMeshData mBaked;
    std::shared_ptr<const NavMesh> mMesh;
};

/// Assigns the ground within a box to an area. The box may be rotated about the vertical axis only.
class NavigationArea final : public Component {
public:
    /// "DynamicArea1" to "DynamicArea4" or "Not Walkable". Where boxes overlap, "Not Walkable" takes precedence.
    /// Otherwise, the box that comes later in the scene applies.
    std::string area = "DynamicArea1";
    Vector3 center;
    Vector3 size = Vector3::One();

    FIELDS(NavigationArea, area, center, size)
};

/// Connects two points of the mesh. Both are in the local space of the object.
class NavigationLink final : public Component {
public:
    Vector3 start, end;
    bool bothWays = true;

    FIELDS(NavigationLink, start, end, bothWays)
};

}  // namespace Quillory
