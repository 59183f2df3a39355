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
    void BindBones(uint32_t firstRow) const;
    /// Binds the triangles of a mesh. If `mesh` is null, binds those that the `FramePlan` itself contains.
    void BindMesh(const Mesh* mesh);
    void BindStorage(int unit, const ComputeBuffer* buffer);
    void Read(const ComputeBuffer& buffer, std::span<std::byte> bytes);

    void Sweep();
    size_t Count() const { return mMeshes.Size() + mStorage.Size(); }

private:
    struct Buffer {
        Buffer();
        Buffer(const Buffer&) = delete;
        ~Buffer();

        unsigned name = 0;
        uint32_t revision = 0;
    };
    struct Triangles {
        Triangles();
        ~Triangles();

        unsigned layout = 0;
        Buffer vertices, indices;
    };

    unsigned EnsureUploaded(const ComputeBuffer& buffer);

    GlCache<Triangles> mMeshes;
    GlCache<Buffer> mStorage;
    Triangles mOwn;
    Buffer mPasses, mBones;
};

}  // namespace Quillory
