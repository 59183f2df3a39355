#pragma once

#include "engine/drawing/PlanWriter.h"
#include "engine/drawing/ResizableTarget.h"

namespace Quillory {

/// Draws a material into a tiny texture, so that the device compiles its shader before the game needs it.
class WarmUpDraws {
public:
    explicit WarmUpDraws(PlanWriter& writer);

    /// Adds the draw calls for a material. Drivers compile a shader again for each layout of the vertices, type of
    /// texture and kind of blending, so there is one draw call for each combination that the game usually needs.
    void Add(const Material& material);

private:
    /// What to draw the material on, such as a mesh with bones or a particle.
    struct Sample;

    /// `shadowPass` is the index of the shader pass that draws the shadow, or -1.
    void AddSample(const Material& material, const Sample& sample, int shadowPass);

    PlanWriter& mWriter;
    const std::shared_ptr<Mesh> mQuad, mQuadWithBone;
    /// Has several mip levels, like the pictures of the game.
    const Texture mPicture{4, 4, GraphicsFormat::R8G8B8A8_UNorm, /*mipCount=*/3};
    /// Values of objects that fade, and of shapes that are drawn in front of everything, such as a crosshair.
    MaterialPropertyBlock mFading, mInFront;
    ResizableTarget mTarget{24}, mShadows{16, GraphicsFormat::D24_UNorm};
};

}  // namespace Quillory
