#pragma once

#include <vector>

#include "engine/math/Vector.h"

namespace Quillory {

/// A vertex of a graphic, in the units of its rectangle.
struct UIVertex {
    Vector3 position;
    Vector3 normal{0, 0, -1};
    Vector4 tangent{1, 0, 0, -1};
    Color color{1, 1, 1, 1};
    Vector2 uv0, uv1, uv2, uv3;
};

/// The mesh of a graphic. `Clear` keeps the allocated memory.
struct VertexStream {
    std::vector<UIVertex> vertices;
    /// Indices of vertices, three per triangle.
    std::vector<uint32_t> indices;

    void Clear();
    bool Empty() const { return indices.empty(); }

    /// Adds a vertex, and returns its index.
    uint32_t AddVertex(const UIVertex& vertex);
    uint32_t AddVertex(const Vector3& position, const Color& color, Vector2 uv);
    /// Adds a triangle. Does nothing if one of the vertices doesn't exist.
    void AddTriangle(uint32_t a, uint32_t b, uint32_t c);
    /// The corners are bottom left, top left, top right and bottom right. The triangles are (0, 1, 2) and (2, 3, 0).
    void AddQuad(const UIVertex (&corners)[4]);
    void AddQuad(Vector2 min, Vector2 max, const Color& color, Vector2 uvMin, Vector2 uvMax);

    /// Replaces the contents of `triangles` with three vertices per triangle.
    void GetTriangles(std::vector<UIVertex>& triangles) const;
    void AddTriangles(const std::vector<UIVertex>& triangles);
};

}  // namespace Quillory
