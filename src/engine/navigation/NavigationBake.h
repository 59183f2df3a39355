#pragma once

#include "engine/navigation/NavMeshData.h"

namespace Quillory {

class NavMesh;

/// Provides the scene's navigation mesh while the component is enabled. The content packer bakes the mesh from solid
/// colliders without a rigidbody, from `NavigationArea`s and from `NavigationLink`s.
class NavigationBake final : public Component {
public:
    // Size of the agent in metres. `stepHeight` is the highest step that the agent can climb.
    float agentRadius = 0.3f;
    float agentHeight = 1.8f;
    float stepHeight = 0.4f;
    /// Steepest slope that the agent can walk on, in degrees.
    float maxSlope = 45;
    /// Resolution of the mesh in metres. Smaller cells make baking slower, and take more memory.
    float cellSize = 0.15f;
    /// Layers whose colliders are included.
    std::vector<std::string> layers{"Default", "Ground", "Ground_NoFlare", "Decorate", "Car"};

    /// Bakes all loaded objects immediately. Use this for scenes created by code. If baking fails, logs an error and
    /// returns false.
    bool Bake();
    /// Bakes the given objects and their descendants. Throws `Error` if baking fails.
    NavMeshData BakeFrom(std::span<SceneObject* const> roots) const;

    FIELDS(NavigationBake, agentRadius, agentHeight, stepHeight, maxSlope, cellSize, layers, mBaked)

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    NavMeshData mBaked;
    std::shared_ptr<const NavMesh> mMesh;
};

/// Assigns the ground inside a box to an area. The box may only be rotated around the vertical axis.
class NavigationArea final : public Component {
public:
    /// "DynamicArea1" to "DynamicArea4" or "Not Walkable". Where boxes overlap, "Not Walkable" takes precedence,
    /// followed by the box that comes last in the scene.
    std::string area = "DynamicArea1";
    Vector3 center;
    Vector3 size = Vector3::One();

    FIELDS(NavigationArea, area, center, size)
};

/// Connects two points on the mesh. Both are in the object's local space.
class NavigationLink final : public Component {
public:
    Vector3 start, end;
    bool bothWays = true;

    FIELDS(NavigationLink, start, end, bothWays)
};

}  // namespace Quillory
