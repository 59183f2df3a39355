#include "engine/device/gl/GlBuffers.h"

#include <GLES3/gl31.h>

#include "engine/render/Graphics.h"

namespace Quillory {

namespace {

/// Must match the locations and bindings in `Engine.glsl`.
enum Attribute : GLuint { kPosition, kNormal, kTangent, kColor, kFirstUv, kBoneIndices = 8, kBoneWeights };
enum BlockBinding : GLuint { kPassBlock, kBoneBlock };

/// Distance in bytes between the values of two passes in the uniform buffer. Rounded up to 256, the strictest alignment
/// that any device requires.
constexpr size_t kPassStride = (sizeof(PassValues) + 255) / 256 * 256;
constexpr size_t kBoneBlockSize = FramePlan::kMaxMatrices * 3 * sizeof(Vector4);

/// Lets the attribute read its values from the bound buffer. Each value consists of `count` numbers. `offset` is the
/// position of the first value, and `stride` the distance between two values, both in bytes.
void PointAttribute(GLuint attribute, int count, GLenum type, size_t stride, size_t offset) {
    glEnableVertexAttribArray(attribute);
    glVertexAttribPointer(attribute, count, type, type == GL_UNSIGNED_BYTE, GLsizei(stride),
                          reinterpret_cast<const void*>(offset));
}

template <class T>
size_t BytesOf(const std::vector<T>& list) {
    return list.size() * sizeof(T);
}

/// The start of each mesh vertex on the GPU. Attributes that a mesh doesn't have keep their default values. This way,
/// all meshes have the same layout. Software renderers compile a shader again for each new layout, which delays the
/// frame.
struct CommonVertex {
    Vector3 position, normal = Vector3::Up();
    Vector4 tangent = {1, 0, 0, 1};
    Color32 color = {255, 255, 255, 255};
    Vector2 uv[2];
};

/// Uploads the vertices to the bound buffer, and describes their layout in the bound vertex array. `bytes` is a buffer
/// that is reused for all meshes.
void UploadVertices(const MeshData& data, GLenum usage, std::vector<std::byte>& bytes) {
    size_t stride = sizeof(CommonVertex);
    if (!data.boneWeights.empty()) stride += sizeof(BoneWeight);
    for (const size_t set : {2, 3}) stride += data.uv[set].empty() ? 0 : sizeof(Vector2);
    bytes.resize(stride * data.vertices.size());

    for (size_t i = 0; i < data.vertices.size(); ++i) {
        CommonVertex vertex{.position = data.vertices[i]};
        if (!data.normals.empty()) vertex.normal = data.normals[i];
        if (!data.tangents.empty()) vertex.tangent = data.tangents[i];
        if (!data.colors.empty()) vertex.color = data.colors[i];
        for (const size_t set : {0, 1}) {
            if (!data.uv[set].empty()) vertex.uv[set] = data.uv[set][i];
        }
        std::memcpy(&bytes[i * stride], &vertex, sizeof vertex);
    }
    PointAttribute(kPosition, 3, GL_FLOAT, stride, offsetof(CommonVertex, position));
    PointAttribute(kNormal, 3, GL_FLOAT, stride, offsetof(CommonVertex, normal));
    PointAttribute(kTangent, 4, GL_FLOAT, stride, offsetof(CommonVertex, tangent));
    PointAttribute(kColor, 4, GL_UNSIGNED_BYTE, stride, offsetof(CommonVertex, color));
    for (const GLuint set : {0, 1}) {
        PointAttribute(kFirstUv + set, 2, GL_FLOAT, stride, offsetof(CommonVertex, uv) + set * sizeof(Vector2));
    }

    // The remaining attributes follow, if the mesh has them.
    size_t offset = sizeof(CommonVertex);
    const auto append = [&]<class T>(const std::vector<T>& list) {
        for (size_t i = 0; i < list.size(); ++i) std::memcpy(&bytes[i * stride + offset], &list[i], sizeof(T));
        offset += sizeof(T);
    };
    if (!data.boneWeights.empty()) {
        PointAttribute(kBoneIndices, 4, GL_UNSIGNED_SHORT, stride, offset + offsetof(BoneWeight, bones));
        PointAttribute(kBoneWeights, 4, GL_FLOAT, stride, offset + offsetof(BoneWeight, weights));
        append(data.boneWeights);
    } else {
        for (const GLuint attribute : {kBoneIndices, kBoneWeights}) glDisableVertexAttribArray(attribute);
    }
    for (const GLuint set : {2, 3}) {
        if (data.uv[set].empty()) {
            glDisableVertexAttribArray(kFirstUv + set);
            continue;
        }
        PointAttribute(kFirstUv + set, 2, GL_FLOAT, stride, offset);
        append(data.uv[set]);
    }
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(bytes.size()), bytes.data(), usage);
}

}  // namespace

GlBuffers::Buffer::Buffer() {
    glGenBuffers(1, &name);
}

GlBuffers::Buffer::~Buffer() {
    glDeleteBuffers(1, &name);
}

GlBuffers::Triangles::Triangles() {
    glGenVertexArrays(1, &layout);
}

GlBuffers::Triangles::~Triangles() {
    glDeleteVertexArrays(1, &layout);
}

GlBuffers::GlBuffers() {
    // Default values for attributes that a `FrameVertex` doesn't have.
    glVertexAttrib4f(kNormal, 0, 1, 0, 0);
    glVertexAttrib4f(kTangent, 1, 0, 0, 1);

    // Describe the layout of the vertices that a `FramePlan` contains.
    glBindVertexArray(mOwn.layout);
    glBindBuffer(GL_ARRAY_BUFFER, mOwn.vertices.name);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, mOwn.indices.name);
    PointAttribute(kPosition, 3, GL_FLOAT, sizeof(FrameVertex), offsetof(FrameVertex, position));
    PointAttribute(kColor, 4, GL_UNSIGNED_BYTE, sizeof(FrameVertex), offsetof(FrameVertex, color));
    for (GLuint set = 0; set < 4; ++set) {
        PointAttribute(kFirstUv + set, 2, GL_FLOAT, sizeof(FrameVertex),
                       offsetof(FrameVertex, uv) + set * sizeof(Vector2));
    }
}

GlBuffers::~GlBuffers() = default;

void GlBuffers::Upload(const FramePlan& plan) {
    // This also binds the index buffer, which is part of the vertex array.
    glBindVertexArray(mOwn.layout);
    glBindBuffer(GL_ARRAY_BUFFER, mOwn.vertices.name);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(BytesOf(plan.vertices)), plan.vertices.data(), GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(BytesOf(plan.indices)), plan.indices.data(), GL_STREAM_DRAW);

    glBindBuffer(GL_UNIFORM_BUFFER, mPasses.name);
    glBufferData(GL_UNIFORM_BUFFER, GLsizeiptr(plan.passes.size() * kPassStride), nullptr, GL_STREAM_DRAW);
    for (size_t i = 0; i < plan.passes.size(); ++i) {
        glBufferSubData(GL_UNIFORM_BUFFER, GLintptr(i * kPassStride), sizeof(PassValues), &plan.passes[i].values);
    }
    if (plan.matrixRows.empty()) return;
    // Each draw binds a block of the maximum size, starting at its first bone. Leave room for a whole block after the
    // last bone.
    glBindBuffer(GL_UNIFORM_BUFFER, mBones.name);
    glBufferData(GL_UNIFORM_BUFFER, GLsizeiptr(BytesOf(plan.matrixRows) + kBoneBlockSize), nullptr, GL_STREAM_DRAW);
    glBufferSubData(GL_UNIFORM_BUFFER, 0, GLsizeiptr(BytesOf(plan.matrixRows)), plan.matrixRows.data());
}

void GlBuffers::BindPass(size_t index) const {
    glBindBufferRange(GL_UNIFORM_BUFFER, kPassBlock, mPasses.name, GLintptr(index * kPassStride), sizeof(PassValues));
}

void GlBuffers::BindMatrices(uint32_t firstRow) const {
    glBindBufferRange(GL_UNIFORM_BUFFER, kBoneBlock, mBones.name, GLintptr(firstRow * sizeof(Vector4)), kBoneBlockSize);
}

void GlBuffers::BindMesh(const Mesh* mesh) {
    Triangles& copy = mesh ? mMeshes.Of(*mesh) : mOwn;
    glBindVertexArray(copy.layout);
    // `Upload` has already uploaded the triangles of the `FramePlan`.
    if (!mesh || copy.vertices.revision == mesh->Revision()) return;

    // Expect a mesh that has changed since its first upload to change again.
    const bool wasUploaded = copy.vertices.revision != 0;
    const GLenum usage = wasUploaded ? GL_DYNAMIC_DRAW : GL_STATIC_DRAW;
    copy.vertices.revision = mesh->Revision();
    const MeshData& data = mesh->Data();
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, copy.indices.name);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(BytesOf(data.indices)), data.indices.data(), usage);
    glBindBuffer(GL_ARRAY_BUFFER, copy.vertices.name);
    UploadVertices(data, usage, mVertexBytes);
}

unsigned GlBuffers::BindUploaded(const ComputeBuffer& buffer) {
    Buffer& copy = mStorage.Of(buffer);
    glBindBuffer(GL_SHADER_STORAGE_BUFFER, copy.name);
    if (copy.revision != buffer.Revision()) {
        copy.revision = buffer.Revision();
        glBufferData(GL_SHADER_STORAGE_BUFFER, GLsizeiptr(buffer.Bytes().size()), buffer.Bytes().data(),
                     GL_DYNAMIC_COPY);
    }
    return copy.name;
}

void GlBuffers::BindStorage(int unit, const ComputeBuffer* buffer) {
    glBindBufferBase(GL_SHADER_STORAGE_BUFFER, GLuint(unit), buffer ? BindUploaded(*buffer) : 0);
}

void GlBuffers::Read(const ComputeBuffer& buffer, std::span<std::byte> bytes) {
    if (bytes.empty()) return;
    BindUploaded(buffer);
    const void* mapped = glMapBufferRange(GL_SHADER_STORAGE_BUFFER, 0, GLsizeiptr(bytes.size()), GL_MAP_READ_BIT);
    if (!mapped) return;
    std::memcpy(bytes.data(), mapped, bytes.size());
    glUnmapBuffer(GL_SHADER_STORAGE_BUFFER);
}

void GlBuffers::ReleaseDestroyed() {
    mMeshes.ReleaseDestroyed();
    mStorage.ReleaseDestroyed();
}

}  // namespace Quillory
