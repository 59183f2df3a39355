#pragma once

#include "engine/navigation/NavMeshData.h"

namespace Quillory {

/// A maze of 1 m squares, starting at the origin. The squares don't share vertices. Gaps between them are the walls.
struct Maze {
    explicit Maze(int size) {
        for (int x = 0; x < size; ++x) {
            for (int z = 0; z < size; ++z) {
                if (!IsWall(x, z)) AddSquare(data, {static_cast<float>(x), 0, static_cast<float>(z)}, 1);
            }
        }
    }

    static bool IsWall(int x, int z) { return z % 4 == 2 && (x + z) % 5 != 0 && (x + z) % 10 < 9; }
    static void AddSquare(NavMeshData& data, const Vector3& corner, float size) {
        for (const Vector3& side : {Vector3{0, 0, 0}, {0, 0, 1}, {1, 0, 1}, {0, 0, 0}, {1, 0, 1}, {1, 0, 0}}) {
            data.indices.push_back(data.vertices.size());
            data.vertices.push_back(corner + side * size);
        }
    }
    /// Returns whether the straight line between two points stays clear of all walls.
    static bool Open(const Vector3& from, const Vector3& to) {
        for (float part = 0; part < 1; part += 0.05f / std::max(Distance(from, to), 0.05f)) {
            const Vector3 at = Lerp(from, to, part);
            const auto wall = [&](float x, float z) { return IsWall(at.x + x, at.z + z); };
            if (wall(0.01f, 0.01f) && wall(0.01f, -0.01f) && wall(-0.01f, 0.01f) && wall(-0.01f, -0.01f)) return false;
        }
        return true;
    }

    NavMeshData data;
};

}  // namespace Quillory
