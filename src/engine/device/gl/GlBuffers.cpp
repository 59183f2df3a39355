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

/// Uploads the mesh's vertex data to the bound buffer, one attribute after another.
void UploadVertices(const MeshData& data, GLenum usage) {
    size_t size = BytesOf(data.vertices) + BytesOf(data.normals) + BytesOf(data.tangents) + BytesOf(data.colors) +
                  BytesOf(data.boneWeights);
    for (const auto& uv : data.uv) size += BytesOf(uv);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(size), nullptr, usage);

    size_t offset = 0;
    const auto put = [&]<class T>(GLuint attribute, const std::vector<T>& list, int count, GLenum type) {
        // If the mesh doesn't have this attribute, the shader reads the attribute's default value.
        if (list.empty()) return glDisableVertexAttribArray(attribute);
        glBufferSubData(GL_ARRAY_BUFFER, GLintptr(offset), GLsizeiptr(BytesOf(list)), list.data());
        PointAttribute(attribute, count, type, sizeof(T), offset);
        offset += BytesOf(list);
    };
    put(kPosition, data.vertices, 3, GL_FLOAT);
    put(kNormal, data.normals, 3, GL_FLOAT);
    put(kTangent, data.tangents, 4, GL_FLOAT);
    put(kColor, data.colors, 4, GL_UNSIGNED_BYTE);
    for (GLuint set = 0; set < data.uv.size(); ++set) put(kFirstUv + set, data.uv[set], 2, GL_FLOAT);

    // Each `BoneWeight` contains the values of two attributes: the indices of the bones, followed by their weights.
    const size_t weightsOffset = offset + offsetof(BoneWeight, weights);
    put(kBoneIndices, data.boneWeights, 4, GL_UNSIGNED_SHORT);
    if (data.boneWeights.empty()) glDisableVertexAttribArray(kBoneWeights);
    else PointAttribute(kBoneWeights, 4, GL_FLOAT, sizeof(BoneWeight), weightsOffset);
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
    // Default values for attributes that a mesh doesn't have.
    glVertexAttrib4f(kNormal, 0, 1, 0, 0);
    glVertexAttrib4f(kTangent, 1, 0, 0, 1);
    glVertexAttrib4f(kColor, 1, 1, 1, 1);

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
    UploadVertices(data, usage);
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
