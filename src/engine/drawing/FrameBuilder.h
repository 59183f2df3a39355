#pragma once

#include "engine/drawing/CanvasDrawCalls.h"
#include "engine/drawing/DrawCombiner.h"
#include "engine/drawing/DrawQueue.h"
#include "engine/drawing/ShadowMap.h"
#include "engine/drawing/WarmUpDraws.h"

namespace Quillory {

enum class CameraEvent;

/// Creates a `FramePlan`, which lists everything that the device has to draw. Needs no device, and doesn't call any
/// game code. The device must execute each plan before the next one is requested, because the new plan replaces the old
/// one. Allocates no memory unless the scene changes.
class FrameBuilder {
public:
    /// Returns the plan for a whole frame: the images of all cameras in `Camera::RenderOrder`, then the overlay
    /// canvases and the GUI.
    const FramePlan& Frame();
    const FramePlan& CameraImage(const Camera& camera);
    const FramePlan& Commands(const CommandList& list);
    /// Returns a plan that draws the material into a tiny texture. Executing this plan compiles the usual variants of
    /// the material's shader, so that the game doesn't stutter when the material first becomes visible.
    const FramePlan& WarmUp(const Material& material);

    /// Returns the texture into which a `FramePlan` draws everything for the screen. It always has the size of the
    /// screen.
    RenderTexture& ScreenTarget();

private:
    /// Starts a new, empty plan.
    void Begin();
    /// Adds everything that a camera draws, including post-processing and command lists.
    void AddCamera(const Camera& camera, RenderTexture& target);
    /// Adds the objects that a camera sees, with outlines, sky and debug lines, and the command lists between them.
    void AddScene(const Camera& camera, const Eye& eye, RenderTexture& target);
    /// Begins the pass for a camera's scene. Before it, adds the passes that draw the shadow map.
    void BeginScene(const Camera& camera, RenderTexture& target);
    /// Adds the entries to the current pass. `scale` converts screen pixels to pixels of the target.
    void AddEntries(std::span<const DrawQueue::Entry> entries, const Eye& eye, float scale);
    /// Draws an outline around all visible objects on the layers for which the render pipeline asks for one.
    void AddOutlines(const Eye& eye);
    /// Copies the scene's current depth to a texture that shaders can read, then continues the scene.
    void AddDepthCopy();
    /// Adds the command lists that run at the given point.
    void AddLists(const Camera& camera, CameraEvent event, const Eye& eye);
    /// Copies the scene to the screen, with smoothed edges and bloom.
    void AddPostProcessing(const Camera& camera, RenderTexture& scene, RenderTexture& screen);
    /// Adds the overlay canvases and the GUI.
    void AddOverlays(RenderTexture& screen);
    /// Removes passes that only clear a depth buffer, and lets the next pass with the same target clear it instead.
    void MergeDepthClears();

    PlanWriter mWriter;
    RendererDrawCalls mRenderers{mWriter};
    DrawQueue mQueue{mWriter, mRenderers};
    CanvasDrawCalls mCanvases{mWriter};
    DrawCombiner mCombiner;
    ShadowMap mShadows{mWriter, mRenderers};
    WarmUpDraws mWarmUp{mWriter};
    ResizableTarget mScreen{24}, mScene{24};
    ResizableTarget mBright, mBlurred, mDepthCopy{24, GraphicsFormat::D24_UNorm};
    const Material mSky{"Quillory/Sky"}, mOutline{"Quillory/Outline"}, mLines{"Common/Sprites/Default"},
        mGui{"UI/Text"};
};

}  // namespace Quillory
