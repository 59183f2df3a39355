#pragma once

#include "engine/device/gl/GlBuffers.h"
#include "engine/device/gl/GlPrograms.h"
#include "engine/device/gl/GlTextures.h"
#include "engine/drawing/DrawValues.h"

namespace Quillory {

/// Carries out plans with OpenGL ES 3.1, in the context that is current for all its life. It keeps nothing of a run
/// alive, so one device can serve many.
class GlDevice {
public:
    GlDevice();

    void Run(const FramePlan& plan);
    /// From now on what is drawn into this target goes straight to the window's surface; with none, into itself again.
    void DrawIntoWindow(const RenderTexture* target) { mTextures.window = target; }
    /// Copies the picture to the window's surface, which is so large.
    void Present(RenderTexture& picture, int width, int height);
    /// These two wait for the device.
    void Read(const RenderTexture& source, Texture& pixels);
    void Read(const ComputeBuffer& buffer, std::span<std::byte> bytes) { mBuffers.Read(buffer, bytes); }
    void Finish();

    bool CanRenderTo(GraphicsFormat format) { return mTextures.CanRenderTo(format); }
    /// The textures, meshes and buffers that it holds. Those that are gone are released with the next plan.
    size_t CopyCount() const { return mTextures.Count() + mBuffers.Count(); }

private:
    void RunCommand(const Command& command);
    bool BeginPass(const PlannedPass& pass);
    /// What the target holds is not needed any more: a device that draws in tiles does not move it.
    void Forget(const PlannedPass& pass, bool colorToo) const;
    void Draw(const PlannedDraw& draw, const PlannedPass& pass);
    void UseProgram(const GlProgram& program);
    void SetStates(const PassStates& states);
    void SetClip(const PlannedDraw& draw, const PlannedPass& pass);
    void SetInput(const GlProgram::Input& input, const PlannedDraw& draw, const PlannedPass& pass);

    GlPrograms mPrograms;
    GlTextures mTextures;
    GlBuffers mBuffers;
    /// What was last set; none after anything else has changed them.
    std::optional<PassStates> mStates;
    std::optional<bool> mMirrors, mClips;
    unsigned mProgram = 0;
};

}  // namespace Quillory
