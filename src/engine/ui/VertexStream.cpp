/*
 * Builds a mesh of vertices and the indices that join them into triangles. New vertices go to the
 * end, so existing indices stay valid until `Clear`. `GetTriangles` expands the mesh into unshared
 * vertices, which `AddTriangles` can append to a mesh again.
 */
#include "engine/ui/VertexStream.h"

namespace Quillory {

void VertexStream::Clear() {
    vertices.clear();
    indices.clear();
}

uint32_t VertexStream::AddVertex(const UIVertex& vertex) {
    vertices.push_back(vertex);
    return static_cast<uint32_t>(vertices.size() - 1);
}

uint32_t VertexStream::AddVertex(const Vector3& position, const Color& color, Vector2 uv) {
    return AddVertex({.position = position, .color = color, .uv0 = uv});
}

void VertexStream::AddTriangle(uint32_t a, uint32_t b, uint32_t c) {
    // If the largest index exists, so do the others. With 4 vertices, (1, 2, 4) is dropped.
    if (std::max({a, b, c}) < vertices.size()) indices.insert(indices.end(), {a, b, c});
}

void VertexStream::AddQuad(const UIVertex (&corners)[4]) {
    // Must be read before the insertion. If there are 4 vertices already, the indices become 4, 5,
    // 6 and 6, 7, 4.
    const auto first = static_cast<uint32_t>(vertices.size());
    vertices.insert(vertices.end(), corners, corners + 4);
    indices.insert(indices.end(), {first, first + 1, first + 2, first + 2, first + 3, first});
}

void VertexStream::AddQuad(Vector2 min, Vector2 max, const Color& color, Vector2 uvMin, Vector2 uvMax) {
    AddQuad({{.position = {min.x, min.y, 0}, .color = color, .uv0 = uvMin},
             {.position = {min.x, max.y, 0}, .color = color, .uv0 = {uvMin.x, uvMax.y}},
             {.position = {max.x, max.y, 0}, .color = color, .uv0 = uvMax},
             {.position = {max.x, min.y, 0}, .color = color, .uv0 = {uvMax.x, uvMin.y}}});
}

void VertexStream::GetTriangles(std::vector<UIVertex>& triangles) const {
    triangles.clear();
    triangles.reserve(indices.size());
    for (const uint32_t index : indices) triangles.push_back(vertices[index]);
}

void VertexStream::AddTriangles(const std::vector<UIVertex>& triangles) {
    // Rounds down to whole triangles: of 8 vertices, only 6 are added.
    for (size_t i = 0; i < triangles.size() / 3 * 3; ++i) indices.push_back(AddVertex(triangles[i]));
}

}  // namespace Quillory
