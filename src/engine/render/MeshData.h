#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/Matrix4x4.h"

namespace Quillory {

/// The bones that influence a vertex, strongest first. The weights add up to 1.
struct BoneWeight {
    uint16_t bones[4] = {};
    float weights[4] = {1, 0, 0, 0};
};

/// A range of indices that is drawn with one material.
struct SubMesh {
    uint32_t start = 0;
    uint32_t count = 0;
};

/// A named deformation of a mesh, such as a smile. `deltaVertices` is the movement of each vertex at the full weight of
/// 100.
struct BlendShape {
    std::string name;
    std::vector<Vector3> deltaVertices;
};

/// Triangles, clockwise as seen from the front. Each list of vertex data is empty or has one entry per vertex.
struct MeshData {
    std::vector<Vector3> vertices;
    std::vector<Vector3> normals;
    std::vector<Vector4> tangents;
    std::vector<Color32> colors;
    std::array<std::vector<Vector2>, 4> uv;
    std::vector<BoneWeight> boneWeights;
    /// For each bone, the matrix from mesh space to the bone's local space.
    std::vector<Matrix4x4> bindPoses;
    std::vector<uint32_t> indices;
    /// If this is empty, a `Mesh` has a single sub-mesh with all indices.
    std::vector<SubMesh> subMeshes;
    std::vector<BlendShape> blendShapes;

    /// Clears the lists, but keeps their allocated memory.
    void Clear();
    /// Calculates the normals from the triangles, weighted by area.
    void RecalculateNormals();
    /// Returns what is wrong with the data; null if it is valid.
    const char* Fault() const;

    /// `Write` and `Read` convert the mesh to and from the format used in asset bundles. `Read` throws `Error` if there
    /// are too few or too many bytes, or if the mesh is invalid.
    std::string Write() const;
    static MeshData Read(std::string_view bytes);
};

}  // namespace Quillory
