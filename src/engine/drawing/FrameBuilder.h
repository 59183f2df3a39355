#pragma once

#include "engine/drawing/CanvasDraws.h"
#include "engine/drawing/DrawCombiner.h"
#include "engine/drawing/DrawQueue.h"
#include "engine/drawing/ShadowMap.h"

namespace Quillory {

enum class CameraEvent;

/// Creates frame plans, which list everything that the device has to draw for a picture. Needs no device, and doesn't
/// call any game code. The device must execute each plan before the next one is requested, because the new plan
/// replaces the old one. Allocates no memory unless the scene changes.
class FrameBuilder {
public:
    /// Plans the pictures of all cameras in `Camera::Drawn`, then the overlay canvases and the GUI.
    const FramePlan& Frame();
    const FramePlan& Picture(const Camera& camera);
    const FramePlan& Commands(const CommandList& list);
    /// Plans tiny draws with the material, so that the device compiles the shader variants that a battle needs first.
    const FramePlan& WarmUp(const Material& material);

    /// Returns the texture that stands for the screen in frame plans. It always has the size of the screen.
    RenderTexture& ScreenTarget();

private:
    void Begin();
    void AddCamera(const Camera& camera, RenderTexture& target);
    void AddScene(const Camera& camera, const Eye& eye, RenderTexture& target);
    void AddEntries(std::span<const DrawQueue::Entry> entries, const Eye& eye, float scale);
    void AddOutlines(const Eye& eye);
    void AddDepthCopy();
    void AddLists(const Camera& camera, CameraEvent event, const Eye& eye);
    void AddFinish(const Camera& camera, RenderTexture& scene, RenderTexture& screen);
    void AddOverlays(RenderTexture& screen);
    /// Removes passes that only clear a depth buffer, and lets the next pass with the same target clear it instead.
    void JoinDepthClears();

    PlanWriter mWriter;
    RendererDraws mRenderers{mWriter};
    DrawQueue mQueue{mWriter, mRenderers};
    CanvasDraws mCanvases{mWriter};
    DrawCombiner mCombiner;
    ShadowMap mShadows{mWriter, mRenderers};
    ResizableTarget mScreen{24}, mScene{24}, mWarmUpTarget{24}, mWarmUpShadows{16, GraphicsFormat::D24_UNorm};
    ResizableTarget mBright, mBlurred, mDepthCopy{24, GraphicsFormat::D24_UNorm};
    const Material mSky{"Quillory/Sky"}, mOutline{"Quillory/Outline"}, mLines{"Common/Sprites/Default"},
        mGui{"UI/Text"};
};

}  // namespace Quillory
