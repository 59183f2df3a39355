#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/Matrix4x4.h"

namespace Quillory {

/// The bones that move one vertex, the strongest first. The weights add up to 1.
struct BoneWeight {
    uint16_t bones[4] = {};
    float weights[4] = {1, 0, 0, 0};
};

/// A run of the indices that is drawn with one material.
struct SubMesh {
    uint32_t start = 0;
    uint32_t count = 0;
};

/// How far each vertex moves at the full weight of 100.
struct BlendShape {
    std::string name;
    std::vector<Vector3> deltaVertices;
};

/// Triangles, which run clockwise when seen from their front. Each list of the vertices is empty or has one entry a
/// vertex.
struct MeshData {
    std::vector<Vector3> vertices;
    std::vector<Vector3> normals;
    std::vector<Vector4> tangents;
    std::vector<Color32> colors;
    std::array<std::vector<Vector2>, 4> uv;
    std::vector<BoneWeight> boneWeights;
    /// For each bone, from the mesh's space into the bone's.
    std::vector<Matrix4x4> bindPoses;
    std::vector<uint32_t> indices;
    /// A `Mesh` takes none for one with all the indices.
    std::vector<SubMesh> subMeshes;
    std::vector<BlendShape> blendShapes;

    /// Empties the lists and keeps their memory.
    void Clear();
    /// From the triangles, weighted by their areas.
    void RecalculateNormals();
    /// Why it cannot be drawn; none when it can.
    const char* Fault() const;

    /// The form in a bundle. `Read` throws `Error` for bytes that are cut, too many, or a mesh with a fault.
    std::string Write() const;
    static MeshData Read(std::string_view bytes);
};

}  // namespace Quillory
