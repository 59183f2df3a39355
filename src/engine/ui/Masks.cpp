/*
 * Registers enabled masks in their rectangle's roles and reports draw changes when they are
 * switched on or off. Graphics pass the result of `DepthAbove` on to choose their stencil
 * material.
 */
#include "engine/ui/Masks.h"

#include "engine/scene/ComponentClass.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/StencilMaterial.h"
#include "engine/ui/UIState.h"

namespace Quillory {

bool MaskBase::IsRaycastLocationValid(Vector2 pixel, const Camera* camera) {
    return Rectangle().ContainsScreenPoint(pixel, camera);
}

void MaskBase::OnDisable() {
    UIState::DrawChanged();
}

void RectMask::OnEnable() {
    Rectangle().roles.clip = this;
    UIState::DrawChanged();
}

int StencilMask::DepthAbove(const Transform& transform) {
    int depth = 0;
    for (const Transform* above = &transform; above; above = above->Parent()) {
        const RectTransform* rect = RectTransform::Of(*above);
        if (!rect) continue;
        // An object's own mask doesn't clip the object itself. With an image inside mask B inside
        // mask A, the depth is 0 for A, 1 for B and 2 for the image.
        if (above != &transform && rect->roles.stencil && rect->roles.stencil->HasEffect()) ++depth;
        const Canvas* canvas = rect->roles.canvas.Get();
        // Checked after counting, so a mask on the canvas object itself still clips the
        // descendants.
        if (canvas && (canvas->OverrideSorting() || canvas->IsRoot())) break;
    }
    return std::min(depth, StencilMaterial::kMaxDepth);
}

bool StencilMask::HasEffect() const {
    const Graphic* graphic = Rectangle().roles.graphic.Get();
    return Enabled() && graphic && graphic->Enabled();
}

void StencilMask::OnFieldsWritten() {
    UIState::DrawChanged();
}

void StencilMask::OnEnable() {
    Rectangle().roles.stencil = this;
    UIState::DrawChanged();
}

void StencilMask::OnDisable() {
    mUndo = nullptr;
    MaskBase::OnDisable();
}

Material& StencilMask::UndoMaterial(Material& base, int depth) {
    // `mUndo` keeps the material alive, so the returned reference is valid until the next call or
    // `OnDisable`.
    mUndo = StencilMaterial::Variant(base, StencilMaterial::Pop(depth));
    return *mUndo;
}

REGISTER_COMPONENT(RectMask)
REGISTER_COMPONENT(StencilMask)

}  // namespace Quillory
