#pragma once

#include "engine/render/CommandList.h"

namespace Quillory {

class Camera;

/// A buffer that compute shaders can read and write. It has `count` entries of `stride` bytes.
class ComputeBuffer : public SharedAsset {
public:
    ComputeBuffer(size_t count, size_t stride) : mBytes(count * stride) {}

    /// `SetData` and `GetData` copy as many bytes as fit. `GetData` waits for the graphics device, and returns zeros if
    /// there is none.
    void SetData(std::span<const std::byte> bytes);
    void GetData(std::span<std::byte> bytes) const;

    /// Returns the data that was last set.
    std::span<const std::byte> Bytes() const { return mBytes; }
    /// Returns a number that increases with each `SetData`.
    uint32_t Revision() const { return mRevision; }

private:
    std::vector<std::byte> mBytes;
    uint32_t mRevision = 1;
};

/// Does the actual drawing. Provided by the window, so a headless process has no device.
class RenderDevice {
public:
    /// Renders the views of all cameras in `Camera::RenderOrder`. Called between their `OnPreRender` and
    /// `OnPostRender`.
    virtual void DrawFrame() = 0;
    /// Renders the view of a single camera. Culling has already been done.
    virtual void Render(Camera& camera) = 0;
    virtual void Execute(const CommandList& list) = 0;
    /// Fills `bytes` with the start of the buffer. The caller has already set all bytes to 0.
    virtual void ReadBack(const ComputeBuffer& buffer, std::span<std::byte> bytes) = 0;
    /// Copies the pixels into a texture of the same size, with four bytes per pixel.
    virtual void ReadBack(const RenderTexture& source, Texture& pixels) = 0;
    virtual bool CanRenderTo(GraphicsFormat) const { return true; }
    /// Draws something invisible with the material, so that its shader is compiled now instead of delaying a later
    /// frame.
    virtual void WarmUp(const Material&) {}

protected:
    ~RenderDevice() = default;
};

/// Runs drawing commands immediately. Without a graphics device, only changes to global shader values take effect.
class Graphics {
public:
    /// Sets the graphics device. The caller keeps ownership, and must set the device to null before destroying it.
    static void SetDevice(RenderDevice* device);
    static RenderDevice* Device();

    static void Execute(const CommandList& list);
    static void Blit(AssetRef<Texture> source, std::shared_ptr<RenderTexture> target,
                     AssetRef<Material> material = nullptr, int pass = -1);
    static void Dispatch(AssetRef<Shader> shader, const ShaderValues& values, int groupsX, int groupsY = 1,
                         int groupsZ = 1);
    /// Copies the pixels into a new texture, after waiting for the graphics device. If there is no device, all pixels
    /// are zero.
    static std::shared_ptr<Texture> ReadPixels(const RenderTexture& source);
    static bool CanRenderTo(GraphicsFormat format);
    static void WarmUp(const std::string& shader, const std::vector<std::string>& keywords);
    /// Adds the shader to a list. Each call of `WarmUpNext` compiles one shader of this list, and returns false if
    /// there was none left. This lets a loading screen draw frames in between.
    static void WarmUpLater(const std::string& shader, const std::vector<std::string>& keywords);
    static bool WarmUpNext();
};

}  // namespace Quillory
