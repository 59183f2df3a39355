#pragma once

#include "engine/device/gl/GlCache.h"
#include "engine/drawing/FramePlan.h"

namespace Quillory {

class ComputeBuffer;

/// Meshes, compute buffers and the numbers of a plan in the device.
class GlBuffers {
public:
    GlBuffers();
    GlBuffers(const GlBuffers&) = delete;
    ~GlBuffers();

    /// Its vertices, bones and the values of its passes.
    void Upload(const FramePlan& plan);
    void BindPass(size_t index) const;
    void BindBones(uint32_t firstRow) const;
    /// None for the triangles of the plan.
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

    unsigned Fresh(const ComputeBuffer& buffer);

    GlCache<Triangles> mMeshes;
    GlCache<Buffer> mStorage;
    Triangles mOwn;
    Buffer mPasses, mBones;
};

}  // namespace Quillory
