#include "engine/ui/CanvasUpdate.h"

#include "engine/application/Screen.h"
#include "engine/scene/FrameLoop.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/LayoutRebuilder.h"
#include "engine/ui/UIState.h"

namespace Quillory {

namespace {

void FitRootCanvases() {
    // Iterate by index, because callbacks for the new size may enable or disable canvases.
    const std::vector<Canvas*>& canvases = UIState::Get().canvases;
    for (size_t i = 0; i < canvases.size(); ++i) canvases[i]->Fit();
}

}  // namespace

UIState::UIState() {
    FrameLoop::Add(FrameStage::Layout, {this, [] { CanvasUpdate::Run(); }});
    Screen::OnSizeChange({this, [] { FitRootCanvases(); }});
}

void CanvasUpdate::Run() {
    UIState& state = UIState::Get();
    // The callbacks below may call this function again.
    if (state.running) return;
    state.running = true;

    FitRootCanvases();
    LayoutRebuilder::RebuildMarked();

    // Rebuilding a mesh may change other graphics, which are then rebuilt in the next round. After the last round, they
    // wait for the next frame, because graphics might keep changing each other forever.
    constexpr int kMaxRounds = 3;
    for (int round = 0; round < kMaxRounds && !state.graphics.empty(); ++round) {
        const size_t count = state.graphics.size();
        for (size_t i = 0; i < count; ++i) {
            Graphic* graphic = state.graphics[i].Get();
            if (!graphic) continue;
            graphic->mQueued = false;
            if (graphic->IsActiveAndEnabled()) graphic->Rebuild();
        }
        state.graphics.erase(state.graphics.begin(), state.graphics.begin() + count);
    }
    state.running = false;
}

std::span<const Ref<RectTransform>> CanvasUpdate::LayoutQueue() {
    return UIState::Get().layouts;
}

std::span<const Ref<Graphic>> CanvasUpdate::GraphicQueue() {
    return UIState::Get().graphics;
}

uint64_t CanvasUpdate::Revision() {
    const UIState& state = UIState::Get();
    return state.drawRevision + state.rebuildCounts.meshes;
}

CanvasUpdate::Counts CanvasUpdate::RebuildCounts() {
    return UIState::Get().rebuildCounts;
}

}  // namespace Quillory
