#pragma once

#include "engine/device/gl/GlBuffers.h"
#include "engine/device/gl/GlPrograms.h"
#include "engine/device/gl/GlTextures.h"
#include "engine/drawing/DrawValues.h"

namespace Quillory {

/// Executes a `FramePlan` with OpenGL ES 3.1. The context must be current as long as the device exists. The device
/// keeps none of the game's objects alive, so that tests can share one device.
class GlDevice {
public:
    GlDevice();

    /// Executes all passes of the plan, in order.
    void Run(const FramePlan& plan);
    /// From now on, everything that would be drawn into `target` is drawn into the window instead. Null ends this.
    void DrawIntoWindow(const RenderTexture* target) { mTextures.window = target; }
    /// Copies the image to the window. `width` and `height` are the window's size.
    void Present(RenderTexture& image, int width, int height);
    /// Copies the content of a render texture to `pixels`, which must have the same size and four bytes per pixel. Does
    /// nothing if the sizes differ, or if `source` contains depths instead of colours. Waits until the GPU has
    /// finished.
    void Read(const RenderTexture& source, Texture& pixels);
    /// Copies the content of a buffer. Waits until the GPU has finished.
    void Read(const ComputeBuffer& buffer, std::span<std::byte> bytes) { mBuffers.Read(buffer, bytes); }
    void Finish();

    bool CanRenderTo(GraphicsFormat format) { return mTextures.CanRenderTo(format); }
    /// Returns the number of textures, meshes and buffers in GPU memory. GPU copies of destroyed assets are released at
    /// the next call to `Run`.
    size_t CopyCount() const { return mTextures.Count() + mBuffers.Count(); }

private:
    void RunCommand(const Command& command);
    /// Binds the pass's target and clears it. Returns false if the device doesn't support the target.
    bool BeginPass(const PlannedPass& pass);
    enum class Discard { Depth, DepthAndColor };
    /// Tells the GPU that this part of the target's content is no longer needed. A tile-based GPU then doesn't have to
    /// load it from memory or write it back.
    void DiscardTarget(const PlannedPass& pass, Discard part) const;
    /// Executes a draw call in the current pass.
    void Draw(const PlannedDraw& draw, const PlannedPass& pass);
    void UseProgram(const GlProgram& program);
    /// Sets blending, depth test, culling, colour mask and stencil test.
    void SetStates(const PassStates& states);
    void SetClip(const PlannedDraw& draw, const PlannedPass& pass);
    /// Sets an input of the current shader program.
    void SetInput(const GlProgram::Input& input, const PlannedDraw& draw, const PlannedPass& pass);
    /// Sets an input whose value comes from the material, the property block, the global values or `draw.texture`.
    void SetMaterialInput(const GlProgram::Input& input, const PlannedDraw& draw, const PlannedPass& pass);

    GlPrograms mPrograms;
    GlTextures mTextures;
    GlBuffers mBuffers;
    /// The states that were last set. Empty if other code may have changed them since.
    std::optional<PassStates> mStates;
    /// Whether front faces are counterclockwise, as in mirrored objects, and whether drawing is clipped to a rectangle.
    /// Empty until first set.
    std::optional<bool> mMirrors, mClips;
    /// OpenGL name of the program in use.
    unsigned mProgram = 0;
};

}  // namespace Quillory
