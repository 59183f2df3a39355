#pragma once

#include "engine/drawing/CanvasDraws.h"
#include "engine/drawing/CopyDraws.h"
#include "engine/drawing/DrawQueue.h"
#include "engine/drawing/ShadowMap.h"

namespace Quillory {

enum class CameraEvent;

/// Plans pictures from what the cameras have culled. It needs no device and runs none of the game's code. Each plan
/// replaces the one before, and counts on that one having been carried out. A steady frame allocates nothing.
class FrameBuilder {
public:
    /// The cameras of `Camera::Drawn`, then the overlay canvases and the GUI.
    const FramePlan& Frame();
    const FramePlan& Picture(const Camera& camera);
    const FramePlan& Commands(const CommandList& list);
    /// Draws a speck with each pass of the material, in the forms that a battle needs first.
    const FramePlan& WarmUp(const Material& material);

    /// What stands for the screen in the plans; of the screen's size.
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
    /// Leaves out passes that only clear a depth: whoever draws there next does it.
    void JoinDepthClears();

    PlanWriter mWriter;
    RendererDraws mRenderers{mWriter};
    DrawQueue mQueue{mWriter, mRenderers};
    CanvasDraws mCanvases{mWriter};
    CopyDraws mCopies;
    ShadowMap mShadows{mWriter, mRenderers};
    OwnTarget mScreen{24}, mScene{24}, mSpeck{24}, mSpeckShadows{16, GraphicsFormat::D24_UNorm};
    OwnTarget mBright, mBlurred, mDepthCopy{24, GraphicsFormat::D24_UNorm};
    const Material mSky{"Quillory/Sky"}, mOutline{"Quillory/Outline"}, mLines{"Common/Sprites/Default"},
        mGui{"UI/Text"};
};

}  // namespace Quillory
