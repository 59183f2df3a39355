/*
 * Checks mesh data and converts it to and from a flat binary form: a magic number, then each list
 * as a 32-bit count followed by its raw elements, then the blend shapes. `Write` and `Read` both
 * walk the lists through `ForEachList`, so they agree on the order. `Read` consumes the bytes from
 * the front and ends with `Fault`, the same check that `Mesh` runs after each change. Elements are
 * copied as they lie in memory, so a change to a struct's layout also changes the format.
 */
#include "engine/render/MeshData.h"

#include "engine/content/AssetObject.h"

namespace Quillory {

namespace {

constexpr uint32_t kMeshMagic = 0x3148534D;  // "MSH1"

/// Visits all lists except the blend shapes, in the order in which they are stored.
template <class Data, class Visitor>
void ForEachList(Data& data, Visitor&& visit) {
    visit(data.vertices);
    visit(data.normals);
    visit(data.tangents);
    visit(data.colors);
    for (auto& set : data.uv) visit(set);
    visit(data.boneWeights);
    visit(data.bindPoses);
    visit(data.indices);
    visit(data.subMeshes);
}

void PutNumber(std::string& bytes, size_t value) {
    const auto number = static_cast<uint32_t>(value);
    bytes.append(reinterpret_cast<const char*>(&number), sizeof number);
}

template <class List>
void PutList(std::string& bytes, const List& list) {
    PutNumber(bytes, list.size());
    if (!list.empty()) bytes.append(reinterpret_cast<const char*>(list.data()), list.size() * sizeof list[0]);
}

uint32_t TakeNumber(std::string_view& bytes) {
    return TakeHeader<uint32_t>(bytes);
}

/// Reads a list: the number of its elements, followed by the elements.
template <class List>
void TakeList(std::string_view& bytes, List& list) {
    // The count comes from the file, so the size is compared with the remaining bytes before the
    // list is resized. Otherwise a damaged count could request gigabytes of memory.
    const size_t count = TakeNumber(bytes), size = count * sizeof list[0];
    if (size > bytes.size()) throw Error("the file is truncated");
    list.resize(count);
    // `data()` may be null for an empty list, and `memcpy` must not get a null pointer even for
    // zero bytes.
    if (count > 0) std::memcpy(static_cast<void*>(list.data()), bytes.data(), size);
    bytes.remove_prefix(size);
}

/// Whether all points are close enough to the origin that bounds and distances can't overflow.
bool AreInRange(const std::vector<Vector3>& points) {
    constexpr float kMaxCoordinate = 1e12f;
    // The squares of such coordinates stay below about 1e24, far from the float limit of about
    // 3.4e38. NaN fails every comparison, so it is rejected too.
    return std::ranges::all_of(points, [](const Vector3& point) {
        return std::abs(point.x) < kMaxCoordinate && std::abs(point.y) < kMaxCoordinate &&
               std::abs(point.z) < kMaxCoordinate;
    });
}

/// Returns what is wrong with the bones or blend shapes; null if they are valid.
const char* SkinFault(const MeshData& data) {
    // A bit above 1, because of rounding errors.
    constexpr float kMaxWeight = 1.001f;
    for (const BoneWeight& vertex : data.boneWeights) {
        for (int i = 0; i < 4; ++i) {
            // All four slots are checked, even those with weight 0, so a skinned vertex needs at
            // least one bind pose.
            if (vertex.bones[i] >= data.bindPoses.size()) return "a vertex refers to a bone that doesn't exist";
            // Written as a negation so that NaN, which fails both comparisons, is rejected.
            if (!(vertex.weights[i] >= 0 && vertex.weights[i] <= kMaxWeight))
                return "a bone weight is not between 0 and 1";
        }
    }
    for (const Matrix4x4& pose : data.bindPoses) {
        if (!std::ranges::all_of(pose.m, [](float value) { return std::isfinite(value); }))
            return "a bind pose is not finite";
    }
    for (const BlendShape& shape : data.blendShapes) {
        const bool fits = shape.deltaVertices.size() == data.vertices.size() && AreInRange(shape.deltaVertices);
        if (!fits) return "a blend shape doesn't match the vertices";
    }
    return nullptr;
}

}  // namespace

void MeshData::Clear() {
    ForEachList(*this, [](auto& list) { list.clear(); });
    blendShapes.clear();
}

void MeshData::RecalculateNormals() {
    // Normals start at zero because the triangles add to them. A vertex without triangles ends up
    // with the up vector.
    normals.assign(vertices.size(), {});
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        const uint32_t a = indices[i], b = indices[i + 1], c = indices[i + 2];
        if (std::max({a, b, c}) >= vertices.size()) continue;
        // The length of the cross product is twice the triangle's area, so large triangles count
        // more. Edges of 2 m and 3 m at a right angle give a length of 6.
        const Vector3 normal = Cross(vertices[b] - vertices[a], vertices[c] - vertices[a]);
        for (const uint32_t corner : {a, b, c}) normals[corner] += normal;
    }
    // Don't use `Normalized`, which treats the short normals of small triangles as zero.
    for (Vector3& normal : normals) normal = normal.Length() > 0 ? normal / normal.Length() : Vector3::Up();
}

const char* MeshData::Fault() const {
    for (const size_t count : {normals.size(), tangents.size(), colors.size(), uv[0].size(), uv[1].size(), uv[2].size(),
                               uv[3].size(), boneWeights.size()}) {
        if (count != 0 && count != vertices.size()) return "the lists of vertex data have different lengths";
    }
    if (!AreInRange(vertices)) return "a vertex position is not finite, or too large";
    if (indices.size() % 3 != 0) return "the number of indices is not a multiple of 3";
    if (!indices.empty() && std::ranges::max(indices) >= vertices.size())
        return "a triangle refers to a vertex that doesn't exist";
    for (const SubMesh& part : subMeshes) {
        const bool isValid = part.start % 3 == 0 && part.count % 3 == 0;
        // Widened to 64 bits because the sum could wrap: 4294967295 + 3 would become 2 in 32 bits
        // and pass.
        if (!isValid || uint64_t(part.start) + part.count > indices.size())
            return "a sub-mesh doesn't match the triangles";
    }
    return SkinFault(*this);
}

std::string MeshData::Write() const {
    std::string bytes;
    PutNumber(bytes, kMeshMagic);
    ForEachList(*this, [&](const auto& list) { PutList(bytes, list); });
    PutNumber(bytes, blendShapes.size());
    for (const BlendShape& shape : blendShapes) {
        PutList(bytes, shape.name);
        PutList(bytes, shape.deltaVertices);
    }
    return bytes;
}

MeshData MeshData::Read(std::string_view bytes) {
    if (TakeNumber(bytes) != kMeshMagic) throw Error("not a mesh file");
    MeshData data;
    ForEachList(data, [&](auto& list) { TakeList(bytes, list); });
    const uint32_t blendShapeCount = TakeNumber(bytes);
    for (uint32_t i = 0; i < blendShapeCount; ++i) {
        BlendShape& shape = data.blendShapes.emplace_back();
        TakeList(bytes, shape.name);
        TakeList(bytes, shape.deltaVertices);
    }
    if (!bytes.empty()) throw Error("unexpected data after the mesh");
    // This runs last because it compares the lists with each other.
    if (const char* fault = data.Fault()) throw Error(fault);
    return data;
}

}  // namespace Quillory
