#pragma once

#include "engine/physics/Collider.h"
#include "engine/scene/Layers.h"
#include "engine/testing/GameTest.h"
#include "engine/time/Time.h"

namespace Quillory {

/// Base class for tests with colliders and bodies. The physics runs at 15 steps per second, as in the game.
class PhysicsStage : public GameTest {
protected:
    static constexpr float kStep = 1.0f / 15;

    PhysicsStage() {
        Time::SetFixedDeltaTime(kStep);
        Time::SetMaximumDeltaTime(kStep);
    }

    template <class T>
    static T& Add(const Vector3& position, const char* layer = "Ground") {
        SceneObject& object = SceneObject::Create(layer);
        object.SetLayer(Layers::NameToLayer(layer));
        object.GetTransform().SetPosition(position);
        return object.AddComponent<T>();
    }
    static BoxCollider& AddBox(const Vector3& position, const Vector3& size, const char* layer = "Ground") {
        auto& box = Add<BoxCollider>(position, layer);
        box.SetBox({}, size);
        return box;
    }
    struct GridSize {
        uint32_t cellsPerSide;
        /// In metres.
        float cellWidth;
    };
    /// Adds a flat, square floor, centred at the position. It consists of square cells with two triangles each.
    static MeshCollider& AddGrid(const Vector3& position, GridSize size) {
        const auto [cells, cellWidth] = size;
        std::vector<Vector3> vertices;
        std::vector<uint32_t> triangles;
        for (uint32_t x = 0; x <= cells; ++x) {
            for (uint32_t z = 0; z <= cells; ++z) {
                const uint32_t corner = vertices.size(), rightCorner = corner + cells + 1;
                vertices.push_back(Vector3{x - cells / 2.0f, 0, z - cells / 2.0f} * cellWidth);
                if (x < cells && z < cells)
                    triangles.insert(triangles.end(),
                                     {corner, corner + 1, rightCorner + 1, corner, rightCorner + 1, rightCorner});
            }
        }
        auto& floor = Add<MeshCollider>(position);
        floor.SetMesh(std::move(vertices), std::move(triangles));
        return floor;
    }

    void RunSeconds(float seconds) { RunFrames(static_cast<int>(seconds / kStep), kStep); }
};

}  // namespace Quillory
