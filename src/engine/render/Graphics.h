#pragma once

#include "engine/render/CommandList.h"

namespace Quillory {

class Camera;

/// Entries of one size that compute shaders read and write.
class ComputeBuffer : public SharedAsset {
public:
    ComputeBuffer(size_t count, size_t stride) : mBytes(count * stride) {}

    /// Both copy as much as fits. Reading waits for the device, and gives zeros without one.
    void SetData(std::span<const std::byte> bytes);
    void GetData(std::span<std::byte> bytes) const;

    /// What was last set, and a number that changes with it.
    std::span<const std::byte> Bytes() const { return mBytes; }
    uint32_t Revision() const { return mRevision; }

private:
    std::vector<std::byte> mBytes;
    uint32_t mRevision = 1;
};

/// What really draws. The window puts one in; headless there is none.
class RenderDevice {
public:
    /// The pictures of `Camera::Drawn`, between their notices "before" and "after".
    virtual void DrawFrame() = 0;
    /// One picture of a camera that has just been culled.
    virtual void Render(Camera& camera) = 0;
    virtual void Execute(const CommandList& list) = 0;
    /// The bytes are zeroed, and no more than the buffer has.
    virtual void ReadBack(const ComputeBuffer& buffer, std::span<std::byte> bytes) = 0;
    /// Into a texture of the same size with four bytes a pixel.
    virtual void ReadBack(const RenderTexture& source, Texture& pixels) = 0;
    virtual bool CanRenderTo(GraphicsFormat) const { return true; }
    /// Draws with the material once, unseen, so that no frame has to wait for its shader.
    virtual void WarmUp(const Material&) {}

protected:
    ~RenderDevice() = default;
};

/// Drawing that is done at once. Headless only its global values take effect.
class Graphics {
public:
    /// The caller keeps it, and takes it out before its end.
    static void SetDevice(RenderDevice* device);
    static RenderDevice* Device();

    static void Execute(const CommandList& list);
    static void Blit(AssetRef<Texture> source, std::shared_ptr<RenderTexture> target,
                     AssetRef<Material> material = nullptr, int pass = -1);
    static void Dispatch(AssetRef<Shader> shader, const ShaderValues& values, int groupsX, int groupsY = 1,
                         int groupsZ = 1);
    /// Waits for the device; zeros without one.
    static std::shared_ptr<Texture> ReadPixels(const RenderTexture& source);
    static bool CanRenderTo(GraphicsFormat format);
    static void WarmUp(const std::string& shader, const std::vector<std::string>& keywords);
};

}  // namespace Quillory
