#pragma once

#include "engine/device/gl/GlCache.h"
#include "engine/drawing/FramePlan.h"

namespace Quillory {

class ComputeBuffer;

/// GPU copies of meshes and compute buffers, and buffers for the data of a `FramePlan`.
class GlBuffers {
public:
    GlBuffers();
    GlBuffers(const GlBuffers&) = delete;
    ~GlBuffers();

    /// Uploads the vertices, bone matrices and pass values of the `FramePlan`.
    void Upload(const FramePlan& plan);
    void BindPass(size_t index) const;
    /// Binds the matrices of a draw call's bones or instances. `firstRow` is an index in `FramePlan::matrixRows`.
    void BindMatrices(uint32_t firstRow) const;
    /// Binds the triangles of a mesh. If `mesh` is null, binds those that the `FramePlan` itself contains.
    void BindMesh(const Mesh* mesh);
    void BindStorage(int unit, const ComputeBuffer* buffer);
    void Read(const ComputeBuffer& buffer, std::span<std::byte> bytes);

    /// Releases the GPU copies of destroyed assets.
    void ReleaseDestroyed();
    size_t Count() const { return mMeshes.Size() + mStorage.Size(); }

private:
    struct Buffer {
        Buffer();
        Buffer(const Buffer&) = delete;
        ~Buffer();

        unsigned name = 0;
        /// Revision of the asset that was uploaded last. 0 if nothing has been uploaded yet.
        uint32_t revision = 0;
    };
    struct Triangles {
        Triangles();
        ~Triangles();

        /// OpenGL name of the vertex array, which describes where the attributes are in `vertices`.
        unsigned layout = 0;
        Buffer vertices, indices;
    };

    /// Binds the GPU copy of the buffer to `GL_SHADER_STORAGE_BUFFER`, and uploads the buffer if it has changed.
    /// Returns the OpenGL name of the copy.
    unsigned BindUploaded(const ComputeBuffer& buffer);

    GlCache<Triangles> mMeshes;
    GlCache<Buffer> mStorage;
    Triangles mOwn;
    Buffer mPasses, mBones;
    /// Reused to upload the vertices of each mesh.
    std::vector<std::byte> mVertexBytes;
};

}  // namespace Quillory
