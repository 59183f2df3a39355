#include "engine/render/Mesh.h"

#include "engine/base/Debug.h"

namespace Quillory {

Mesh::Mesh(const AssetSource& source) : SharedAsset(source.title) {
    SetData(MeshData::Read(source.bytes));
}

bool Mesh::CheckAndMeasure() {
    const char* fault = mData.Fault();
    if (fault) {
        Debug::LogError("The mesh {0} is invalid: {1}", Name(), fault);
        mData.Clear();
    }
    ++mRevision;
    mBounds = Bounds::Around(mData.vertices);

    constexpr float kNoVertices = -1;
    mBonesPerVertex = mData.boneWeights.empty() ? 0 : 1;
    mBoneReach.assign(mData.bindPoses.size(), kNoVertices);
    for (size_t vertex = 0; vertex < mData.boneWeights.size(); ++vertex) {
        const BoneWeight& skin = mData.boneWeights[vertex];
        for (int i = 0; i < 4; ++i) {
            if (skin.weights[i] == 0) continue;
            mBonesPerVertex = std::max(mBonesPerVertex, i + 1);
            // The bind pose converts the vertex to the local space of the bone.
            const float reach = mData.bindPoses[skin.bones[i]].MultiplyPoint3x4(mData.vertices[vertex]).Length();
            mBoneReach[skin.bones[i]] = std::max(mBoneReach[skin.bones[i]], reach);
        }
    }
    return !fault;
}

SubMesh Mesh::GetSubMesh(size_t index) const {
    if (index < mData.subMeshes.size()) return mData.subMeshes[index];
    return {0, index == 0 ? static_cast<uint32_t>(mData.indices.size()) : 0};
}

std::span<const uint32_t> Mesh::Indices(size_t subMesh) const {
    const SubMesh part = GetSubMesh(subMesh);
    return std::span(mData.indices).subspan(part.start, part.count);
}

int Mesh::BlendShapeIndex(std::string_view name) const {
    const auto found = std::ranges::find(mData.blendShapes, name, &BlendShape::name);
    return found == mData.blendShapes.end() ? -1 : static_cast<int>(found - mData.blendShapes.begin());
}

namespace {

/// Merges one kind of vertex data, such as normals: copies `from[i]` to the end of `to`, for each index `i` in
/// `picked`. `before` is the number of vertices merged so far. If only some meshes have this kind of data, the vertices
/// of the others are set to `filler`.
template <class T, class Change = std::identity>
void AppendPicked(std::vector<T>& to, size_t before, const std::vector<T>& from, const std::vector<uint32_t>& picked,
                  const T& filler, Change change = {}) {
    if (from.empty()) return to.resize(to.empty() ? 0 : before + picked.size(), filler);
    to.resize(before, filler);
    for (const uint32_t index : picked) to.push_back(change(from[index]));
}

/// Copies the picked vertices with all their data, and transforms them by the matrix.
void AppendVertices(MeshData& to, const MeshData& from, const std::vector<uint32_t>& picked, const Matrix4x4& matrix) {
    const size_t before = to.vertices.size(), firstBone = to.bindPoses.size();
    // With this matrix, normals stay perpendicular to the surface even if it is stretched in one direction.
    const Matrix4x4 inverse = matrix.Inverse(), forNormals = inverse.Transposed();
    const auto unit = [](const Vector3& v) { return v.Length() > 0 ? v / v.Length() : v; };
    // If only some of the merged meshes have normals, `AppendPicked` gives the vertices of the others the default value
    // that is passed here. This includes the vertices that were merged before. The same applies to tangents, colours
    // and so on.
    AppendPicked(to.vertices, before, from.vertices, picked, {},
                 [&](const Vector3& v) { return matrix.MultiplyPoint3x4(v); });
    AppendPicked(to.normals, before, from.normals, picked, Vector3::Up(),
                 [&](const Vector3& normal) { return unit(forNormals.MultiplyVector(normal)); });
    AppendPicked(to.tangents, before, from.tangents, picked, {1, 0, 0, 1}, [&](const Vector4& tangent) {
        const Vector3 along = unit(matrix.MultiplyVector(tangent.Xyz()));
        return Vector4{along.x, along.y, along.z, matrix.Mirrors() ? -tangent.w : tangent.w};
    });
    AppendPicked(to.colors, before, from.colors, picked, {255, 255, 255, 255});
    for (size_t set = 0; set < to.uv.size(); ++set) AppendPicked(to.uv[set], before, from.uv[set], picked, {});
    AppendPicked(to.boneWeights, before, from.boneWeights, picked, {}, [&](BoneWeight skin) {
        for (uint16_t& bone : skin.bones) bone += firstBone;
        return skin;
    });
    // A bind pose expects the original vertex, so it first has to undo the transformation.
    for (const Matrix4x4& pose : from.bindPoses) to.bindPoses.push_back(pose * inverse);
}

/// Adds triangles. `newIndices` contains the new index of each vertex.
void AppendTriangles(std::vector<uint32_t>& to, std::span<const uint32_t> indices,
                     const std::vector<uint32_t>& newIndices, bool isMirrored) {
    const size_t start = to.size();
    for (const uint32_t index : indices) to.push_back(newIndices[index]);
    // A mirrored triangle would face the other way. Swap two of its corners.
    if (!isMirrored) return;
    for (size_t i = start; i < to.size(); i += 3) std::swap(to[i], to[i + 1]);
}

}  // namespace

MeshData Mesh::Combine(std::span<const CombineInstance> instances, const CombineSettings& settings) {
    MeshData result;
    // The vertices to copy from an instance, and the new index of each vertex.
    std::vector<uint32_t> picked, newIndices;
    std::vector<bool> isNeeded;
    for (const CombineInstance& instance : instances) {
        if (!instance.mesh) continue;
        const std::span<const uint32_t> indices = instance.mesh->Indices(instance.subMesh);
        const size_t vertexCount = instance.mesh->VertexCount();

        isNeeded.assign(vertexCount, !settings.usedVerticesOnly);
        for (const uint32_t index : indices) isNeeded[index] = true;

        picked.clear();
        newIndices.assign(vertexCount, 0);
        for (uint32_t vertex = 0; vertex < vertexCount; ++vertex) {
            if (!isNeeded[vertex]) continue;
            newIndices[vertex] = static_cast<uint32_t>(result.vertices.size() + picked.size());
            picked.push_back(vertex);
        }
        AppendVertices(result, instance.mesh->Data(), picked, instance.transform);

        const size_t start = result.indices.size();
        AppendTriangles(result.indices, indices, newIndices, instance.transform.Mirrors());
        if (!settings.mergeSubMeshes) result.subMeshes.push_back({uint32_t(start), uint32_t(indices.size())});
    }
    return result;
}

REGISTER_ASSET(Mesh)

}  // namespace Quillory
