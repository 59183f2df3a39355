/*
 * Keeps a graphic's mesh and material up to date while redoing as little as possible. A change of
 * vertex colour or rectangle queues the graphic in `UIState` for `Rebuild`, whereas draw colour,
 * tint and material only report a draw change. `Rebuild` reports one as well, but only if the new
 * mesh differs in a way that matters to the draw list. The material is chosen separately, from the
 * stencil masks above the graphic.
 */
#include "engine/ui/Graphic.h"

#include "engine/base/CallGuarded.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/DefaultMaterials.h"
#include "engine/ui/Masks.h"
#include "engine/ui/MeshEffect.h"
#include "engine/ui/StencilMaterial.h"
#include "engine/ui/UIState.h"

namespace Quillory {

void Graphic::SetColor(const Color& color) {
    if (std::exchange(mColor, color) != color) SetVerticesDirty();
}

void Graphic::SetDrawColor(const Color& color) {
    if (std::exchange(mDrawColor, color) != color) UIState::DrawChanged();
}

void Graphic::SetTint(const Color& tint) {
    if (std::exchange(mTint, tint) != tint) UIState::DrawChanged();
}

Material& Graphic::DefaultMaterial() const {
    return *Runtime::State<DefaultMaterials>().plain;
}

Material& Graphic::GetMaterial() const {
    Material* own = mMaterial.Get();
    return own ? *own : DefaultMaterial();
}

void Graphic::SetMaterial(AssetRef<Material> material) {
    mMaterial = std::move(material);
    SetMaterialDirty();
}

std::shared_ptr<Material> Graphic::MaskedMaterial(Material& base, int depth) const {
    return StencilMaterial::Variant(base, StencilMaterial::Inside(depth));
}

Material& Graphic::MaterialForRendering() {
    const Material* before = mVariant.get();
    Material& material = MaterialAtDepth(StencilMask::DepthAbove(GetTransform()));
    // `before` is only compared, never dereferenced, because its material may be gone by now. A
    // new variant can't reuse its address, since the old one lives until `mVariant` is assigned.
    if (mVariant.get() != before) UIState::DrawChanged();
    return material;
}

Material& Graphic::MaterialAtDepth(int depth) {
    Material& base = GetMaterial();
    // Masks need a modified copy of the material. `mVariant` keeps this copy alive.
    // If masks are nested too deeply, the innermost ones have no effect. Their graphics are then drawn like any other.
    const StencilMask* mask = Rectangle().roles.stencil.Get();
    // `DepthAbove` never returns more than `kMaxDepth`, so this comparison fails for every mask
    // nested that deeply.
    const bool isMask = mask && mask->HasEffect() && depth < StencilMaterial::kMaxDepth;
    if (isMask) {
        const StencilMaterial::Settings settings = StencilMaterial::Push(depth, /*visible=*/mask->ShowGraphic());
        mVariant = StencilMaterial::Variant(base, settings);
    } else if (mMaskable && depth > 0) {
        mVariant = MaskedMaterial(base, depth);
    } else {
        mVariant = nullptr;
    }
    return mVariant ? *mVariant : base;
}

Canvas* Graphic::GetCanvas() const {
    return Canvas::Nearest(GetTransform());
}

void Graphic::SetVerticesDirty() {
    mVerticesDirty = true;
    // The order of the conditions matters: `mQueued` is only set if the graphic really enters the
    // queue. Otherwise, a request made while inactive would block later ones.
    if (IsActiveAndEnabled() && !std::exchange(mQueued, true)) UIState::Get().graphics.emplace_back(this);
}

void Graphic::SetLayoutDirty() {
    if (IsActiveAndEnabled()) MarkLayout();
}

void Graphic::SetMaterialDirty() {
    UIState::DrawChanged();
}

void Graphic::SetAllDirty() {
    SetLayoutDirty();
    SetVerticesDirty();
    SetMaterialDirty();
}

void Graphic::OnEnable() {
    // `OnDisable` leaves this role in place, so its readers must check whether the graphic is
    // enabled, as `StencilMask::HasEffect` does.
    Rectangle().roles.graphic = this;
    SetAllDirty();
}

void Graphic::OnDisable() {
    mVariant = nullptr;
    // `SetLayoutDirty` ignores graphics that aren't active and enabled, so it could lose this
    // request.
    MarkLayout();
    UIState::DrawChanged();
}

void Graphic::OnRectangleResized() {
    SetVerticesDirty();
    SetLayoutDirty();
}

void Graphic::OnPopulateMesh(VertexStream& mesh) {
    const Rect rect = Rectangle().GetRect();
    mesh.AddQuad(rect.Min(), rect.Max(), mColor, {0, 0}, {1, 1});
}

void Graphic::Rebuild() {
    if (!mVerticesDirty) return;
    // Clear this first, because the callbacks below may request another rebuild.
    mVerticesDirty = false;
    // The draw list depends on these values.
    const auto before = std::tuple(mMesh.Empty(), mHasVisibleVertex, mBuiltTexture);

    mMesh.Clear();
    CallGuarded(typeid(*this), "OnPopulateMesh", [&] {
        // A rectangle with a negative size shows nothing.
        if (const Vector2 size = Rectangle().Size(); size.x >= 0 && size.y >= 0) OnPopulateMesh(mMesh);
        ForEachComponent<MeshEffect>(Object(), [&](MeshEffect& effect, Component&) {
            if (effect.IsActiveAndEnabled()) effect.ModifyMesh(mMesh);
        });
        // Also runs if the size is negative and the mesh was left empty.
        OnFinishMesh(mMesh);
    });
    ++UIState::Get().rebuildCounts.meshes;

    mHasVisibleVertex = std::ranges::any_of(mMesh.vertices, [](const UIVertex& vertex) { return vertex.color.a > 0; });
    mBuiltTexture = MainTexture();
    // For example, fading the vertices from alpha 0.5 to 0.2 leaves all three values the same, but
    // fading them to 0 clears `mHasVisibleVertex` and reports a change.
    if (before != std::tuple(mMesh.Empty(), mHasVisibleVertex, mBuiltTexture)) UIState::DrawChanged();
}

}  // namespace Quillory
