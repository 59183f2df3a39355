#include "engine/ui/DrawListBuilder.h"

#include "engine/base/Runtime.h"
#include "engine/render/SortingLayers.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Masks.h"
#include "engine/ui/StencilMaterial.h"

namespace Quillory {

namespace {

struct DrawnCanvases {
    std::vector<Canvas*> sorted;
};

/// Returns the object layer of a canvas. A nested canvas on the default layer uses the layer of its parent canvas.
int LayerOf(const Canvas& canvas) {
    const int layer = canvas.Object().Layer();
    const Transform* parent = canvas.GetTransform().Parent();
    const Canvas* above = layer == 0 && parent ? Canvas::Nearest(*parent) : nullptr;
    return above ? LayerOf(*above) : layer;
}

}  // namespace

void DrawListBuilder::Build(const Canvas& root, std::vector<DrawItem>& items) {
    items.clear();
    std::vector<Canvas*>& sorted = Runtime::State<DrawnCanvases>().sorted;
    Canvas::CollectSorted(sorted, &root);
    for (const Canvas* canvas : sorted) {
        const Transform* parent = canvas->GetTransform().Parent();
        DrawListBuilder(*canvas, items).Visit(canvas->GetTransform(), {parent ? CanvasGroup::AlphaAt(*parent) : 1});
    }
}

DrawListBuilder::DrawListBuilder(const Canvas& sorting, std::vector<DrawItem>& items)
    : mSorting(sorting), mRoot(sorting.Root().GetTransform()), mItems(items) {
    mCommon.layer = LayerOf(sorting);
    mCommon.sortingLayer = SortingLayers::Rank(sorting.SortingLayer());
    mCommon.sortingOrder = sorting.SortingOrder();
}

void DrawListBuilder::Visit(const Transform& transform, Inherited state) {
    const RectTransform* rect = RectTransform::Of(transform);
    if (!rect) return VisitChildren(transform, state);
    const RectTransform::Roles& roles = rect->roles;
    const Canvas* canvas = roles.canvas.Get();
    if (canvas && canvas != &mSorting && (!canvas->Enabled() || canvas->OverrideSorting())) return;
    if (roles.group && roles.group->Enabled()) state.alpha *= roles.group->Alpha();
    if (state.alpha <= 0) return;

    StencilMask* mask = roles.stencil.Get();
    if (mask && (!mask->HasEffect() || state.stencilDepth >= StencilMaterial::kMaxDepth)) mask = nullptr;
    Graphic* graphic = roles.graphic.Get();
    const size_t firstItem = mItems.size();
    if (graphic && graphic->Enabled()) Add(*graphic, state, mask);
    // If the mask itself draws nothing, none of its descendants are visible.
    if (mask && mItems.size() == firstItem) return;

    if (roles.clip && roles.clip->Enabled()) {
        const Rect cut = rect->RectIn(mRoot);
        state.clip = state.clip ? state.clip->Intersection(cut) : cut;
    }
    if (!mask) return VisitChildren(transform, state);
    const int depth = state.stencilDepth++;
    VisitChildren(transform, state);
    DrawItem undo = mItems[firstItem];
    undo.material = &mask->UndoMaterial(graphic->GetMaterial(), depth);
    mItems.push_back(undo);
}

void DrawListBuilder::VisitChildren(const Transform& transform, const Inherited& state) {
    for (const Transform* child : transform.Children()) {
        if (child->Object().ActiveSelf()) Visit(*child, state);
    }
}

void DrawListBuilder::Add(Graphic& graphic, const Inherited& state, bool evenIfClear) {
    Color color = graphic.DrawColor() * graphic.Tint();
    color.a *= state.alpha;
    const bool clear = color.a <= 0 || !graphic.mMeshVisible;
    const bool clipped = graphic.Maskable() && state.clip;
    if (graphic.GetMesh().Empty() || (clear && !evenIfClear) || (clipped && state.clip->Empty())) return;
    DrawItem& item = mItems.emplace_back(mCommon);
    item.graphic = &graphic;
    item.mesh = &graphic.GetMesh();
    item.matrix = graphic.GetTransform().LocalToWorldMatrix();
    item.material = &graphic.MaterialAtDepth(state.stencilDepth);
    item.texture = graphic.MainTexture();
    item.repeats = graphic.RepeatsTexture();
    item.color = color;
    if (clipped) item.clip = state.clip;
}

}  // namespace Quillory
