/*
 * Converts one glTF mesh to the engine's `MeshData`. `ReadGltfMesh` reads the bind poses first, as
 * their number limits the joint indices, then reads each primitive into a part of its own and
 * appends it as a sub-mesh. Everything is mirrored in x: positions, normals, blend shapes and bind
 * poses, and the triangles are reversed to match. Missing texture coordinates and colours get
 * default values, because the arrays of the parts are joined and must stay aligned.
 */
#include "GltfMesh.h"

#include <numeric>

#include "GltfFile.h"

namespace Quillory {

namespace {

/// Reads the vertex attributes of one primitive. Each result has an element for every vertex, or is empty if the file
/// lacks the attribute.
struct GltfAttributes {
    const GltfFile& file;
    // A primitive and a morph target both map attribute names to accessors, so this type reads
    // either. For a target, `count` is still the vertex count of its primitive.
    const std::map<std::string, int>& accessors;
    size_t count;

    template <class T>
    std::vector<T> Checked(std::vector<T> values, const char* name, int width) const {
        // With 10 vertices and a width of 3, exactly 30 values are needed. Later code indexes by
        // vertex without further checks.
        if (values.size() != count * width) throw Error(Format("{0} must have one element per vertex", name));
        return values;
    }
    std::vector<float> Numbers(const char* name, int width) const {
        return accessors.contains(name) ? Checked(file.Numbers(accessors.at(name), width), name, width)
                                        : std::vector<float>();
    }
    std::vector<Vector3> Vectors(const char* name) const {
        const std::vector<float> numbers = Numbers(name, 3);
        std::vector<Vector3> vectors;
        for (size_t i = 0; i < numbers.size(); i += 3) vectors.push_back({-numbers[i], numbers[i + 1], numbers[i + 2]});
        return vectors;
    }
};

/// Returns the vertex indices of the triangles. Their winding order is reversed, because the mesh is mirrored.
std::vector<uint32_t> GltfTriangles(const GltfFile& file, const tinygltf::Primitive& primitive, size_t vertices) {
    // Without indices, the vertices are used in their order: 0, 1, 2 and so on.
    std::vector<uint32_t> row(vertices), triangles;
    std::iota(row.begin(), row.end(), 0);
    if (primitive.indices >= 0) row = file.Indices(primitive.indices, 1, vertices, "vertex");
    const int mode = primitive.mode;
    const bool apart = mode == TINYGLTF_MODE_TRIANGLES, strip = mode == TINYGLTF_MODE_TRIANGLE_STRIP;
    if (!apart && !strip && mode != TINYGLTF_MODE_TRIANGLE_FAN) throw Error("points and lines are not supported");
    if (apart && row.size() % 3 != 0) throw Error("the last triangle is incomplete");
    // `i` is the last corner of a triangle. A separate triangle (0, 1, 2) becomes (0, 2, 1). In a
    // strip, every other triangle already turns the other way, so for i = 3 `odd` swaps two
    // corners and gives (1, 2, 3). In a fan, all triangles share the first corner: i = 3 gives (0,
    // 3, 2).
    for (size_t i = 2; i < row.size(); i += apart ? 3 : 1) {
        const size_t odd = strip && i % 2;
        triangles.insert(triangles.end(), {row[apart || strip ? i - 2 : 0], row[i - odd], row[i - 1 + odd]});
    }
    return triangles;
}

/// Reads which four bones move each vertex, and how much. The engine expects the strongest bone first, and weights
/// whose sum is 1.
void ReadGltfWeights(const GltfAttributes& attributes, size_t joints, MeshData& part) {
    const std::vector<float> weights = attributes.Numbers("WEIGHTS_0", 4);
    if (weights.empty() || !attributes.accessors.contains("JOINTS_0")) throw Error("a skinned mesh has no weights");
    const std::vector<uint32_t> bones = attributes.Checked(
        attributes.file.Indices(attributes.accessors.at("JOINTS_0"), 4, joints, "joint"), "JOINTS_0", 4);
    for (size_t first = 0; first < weights.size(); first += 4) {
        std::array<size_t, 4> order{first, first + 1, first + 2, first + 3};
        // Sorts positions instead of weights, so that each weight stays with its bone. Weights
        // 0.2, 0, 0.6 and 0 give the order 2, 0, 1, 3, and dividing by their sum 0.8 makes them
        // 0.75, 0.25, 0 and 0.
        std::ranges::stable_sort(order, std::greater(), [&](size_t i) { return weights[i]; });
        const float sum = std::accumulate(&weights[first], &weights[first] + 4, 0.0f);
        // The last one in the order is the smallest, so checking it covers all four.
        if (weights[order[3]] < 0 || !(sum > 0)) throw Error("the weights of a vertex are negative or all 0");
        BoneWeight& vertex = part.boneWeights.emplace_back();
        for (int i = 0; i < 4; ++i) {
            vertex.bones[i] = uint16_t(bones[order[i]]);
            vertex.weights[i] = weights[order[i]] / sum;
        }
    }
}

/// Reads a part of a mesh that has a single material. `joints` is the number of bones, or 0 if the mesh has no skin.
MeshData ReadGltfPrimitive(const GltfFile& file, const tinygltf::Primitive& primitive, size_t joints) {
    if (!primitive.attributes.contains("POSITION")) throw Error("a mesh has no positions");
    const size_t count = GltfFile::At(file->accessors, primitive.attributes.at("POSITION"), "accessor").count;
    const GltfAttributes attributes{file, primitive.attributes, count};
    MeshData part{.vertices = attributes.Vectors("POSITION"), .normals = attributes.Vectors("NORMAL")};
    part.indices = GltfTriangles(file, primitive, count);
    // Must come after the triangles are read, since normals are computed from them.
    if (part.normals.empty()) part.RecalculateNormals();

    // Convert to the engine's conventions: V increases upwards, and colours are roughly sRGB instead of linear.
    const std::vector<float> uv = attributes.Numbers("TEXCOORD_0", 2);
    for (size_t i = 0; i < count; ++i)
        part.uv[0].push_back(uv.empty() ? Vector2() : Vector2{uv[2 * i], 1 - uv[2 * i + 1]});
    // Colours may have 3 or 4 numbers; any other width is requested as 3, which `GltfFile` then
    // refuses. A fourth number is read but not used.
    const int width =
        primitive.attributes.contains("COLOR_0") && file.WidthOf(primitive.attributes.at("COLOR_0")) == 4 ? 4 : 3;
    const std::vector<float> colors = attributes.Numbers("COLOR_0", width);
    for (size_t i = 0; i < count; ++i) {
        const auto channel = [&](int n) { return colors.empty() ? 1 : std::sqrt(Clamp01(colors[i * width + n])); };
        part.colors.push_back(Color32::Of({channel(0), channel(1), channel(2), 1}));
    }

    if (joints > 0) ReadGltfWeights(attributes, joints, part);
    // Targets without positions read nothing from the file but still get `count` deltas each, so
    // the limit on numbers read in `GltfFile` doesn't cover them.
    if (primitive.targets.size() * count > 1 << 24) throw Error("the blend shapes are too large");
    for (const auto& target : primitive.targets) {
        part.blendShapes.push_back({"", GltfAttributes{file, target, count}.Vectors("POSITION")});
        part.blendShapes.back().deltaVertices.resize(count);
    }
    return part;
}

std::vector<Matrix4x4> ReadGltfBindPoses(const GltfFile& file, const tinygltf::Skin& skin) {
    constexpr size_t kMaxJoints = 256;
    if (skin.joints.empty() || skin.joints.size() > kMaxJoints) throw Error("a skin must have 1 to 256 joints");
    std::vector<Matrix4x4> poses(skin.joints.size());
    if (skin.inverseBindMatrices < 0) return poses;
    const std::vector<float> numbers = file.Numbers(skin.inverseBindMatrices, 16);
    if (numbers.size() < 16 * poses.size()) throw Error("a joint has no bind matrix");
    // Mirror the matrices in x, like the vertices: negate the first row and the first column. Their common element is
    // negated twice.
    for (size_t i = 0; i < 16 * poses.size(); ++i) {
        // The matrices are stored column by column: elements 1 and 4 are negated, while 0 and 5
        // are kept.
        const bool firstRow = i % 4 == 0, firstColumn = i % 16 < 4;
        poses[i / 16].m[i % 16] = firstRow != firstColumn ? -numbers[i] : numbers[i];
    }
    return poses;
}

/// Adds the part to the mesh, as a sub-mesh of its own.
void AppendGltfPart(const MeshData& part, MeshData& mesh) {
    const auto append = [](auto& to, const auto& from) { to.insert(to.end(), from.begin(), from.end()); };
    // The first part decides the number of blend shapes, so this must run before its sub-mesh is
    // added.
    if (mesh.subMeshes.empty()) mesh.blendShapes.resize(part.blendShapes.size());
    if (mesh.blendShapes.size() != part.blendShapes.size())
        throw Error("the primitives of a mesh must have the same morph targets");
    mesh.subMeshes.push_back({uint32_t(mesh.indices.size()), uint32_t(part.indices.size())});
    // The indices of a part count from 0. If the mesh already has 24 vertices, index 3 becomes 27,
    // so this must run before the vertices are appended.
    for (const uint32_t index : part.indices) mesh.indices.push_back(index + uint32_t(mesh.vertices.size()));
    append(mesh.vertices, part.vertices);
    append(mesh.normals, part.normals);
    append(mesh.colors, part.colors);
    append(mesh.uv[0], part.uv[0]);
    append(mesh.boneWeights, part.boneWeights);
    for (size_t i = 0; i < part.blendShapes.size(); ++i) {
        append(mesh.blendShapes[i].deltaVertices, part.blendShapes[i].deltaVertices);
    }
}

}  // namespace

MeshData ReadGltfMesh(const GltfFile& file, int index, int skin) {
    const tinygltf::Mesh& source = GltfFile::At(file->meshes, index, "mesh");
    MeshData mesh;
    if (skin >= 0) mesh.bindPoses = ReadGltfBindPoses(file, GltfFile::At(file->skins, skin, "skin"));
    for (const tinygltf::Primitive& primitive : source.primitives) {
        AppendGltfPart(ReadGltfPrimitive(file, primitive, mesh.bindPoses.size()), mesh);
    }
    // This also rejects a mesh without primitives, which `GltfWriter::AddRenderer` relies on.
    if (mesh.indices.empty()) throw Error(Format("mesh {0} has no triangle", index));
    const tinygltf::Value names =
        source.extras.Has("targetNames") ? source.extras.Get("targetNames") : tinygltf::Value();
    // A shape whose name is missing or not a string is named by its index, such as "Shape1".
    for (size_t i = 0; i < mesh.blendShapes.size(); ++i) {
        const bool named = i < names.ArrayLen() && names.Get(int(i)).IsString();
        mesh.blendShapes[i].name = named ? names.Get(int(i)).Get<std::string>() : Format("Shape{0}", i);
    }
    if (const char* fault = mesh.Fault()) throw Error(fault);
    return mesh;
}

}  // namespace Quillory
