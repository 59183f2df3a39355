#pragma once

#include "engine/render/materials/Material.h"
#include "engine/ui/UIBehaviour.h"
#include "engine/ui/VertexStream.h"

namespace Quillory {

/// Base class of everything that a canvas draws and the pointer can hit. An object can have only one graphic.
/// `SetVerticesDirty` requests a new mesh. It is built in the same frame, after all layouts have been updated, even if
/// there is no canvas.
class Graphic : public UIBehaviour {
public:
    /// Colour of the vertices. Changing it rebuilds the mesh.
    const Color& GetColor() const { return mColor; }
    void SetColor(const Color& color);
    /// Multiplies the vertex colours when the mesh is drawn. Changing it doesn't rebuild the mesh.
    const Color& DrawColor() const { return mDrawColor; }
    void SetDrawColor(const Color& color);
    float DrawAlpha() const { return mDrawColor.a; }
    void SetDrawAlpha(float alpha) { SetDrawColor({mDrawColor.r, mDrawColor.g, mDrawColor.b, alpha}); }
    /// Second colour that multiplies the vertex colours when the mesh is drawn. `Selectable` uses it to show its state.
    const Color& Tint() const { return mTint; }
    void SetTint(const Color& tint);

    /// Returns the graphic's own material or, if it has none, the default one.
    Material& GetMaterial() const;
    const AssetRef<Material>& OwnMaterial() const { return mMaterial; }
    /// Sets the graphic's own material; null for the default one.
    void SetMaterial(AssetRef<Material> material);
    /// Returns the material that the graphic is drawn with. For a stencil mask, and for graphics inside one, this is a
    /// copy of `GetMaterial`.
    Material& MaterialForRendering();
    /// Returns the texture to draw; null for plain white.
    virtual const Texture* MainTexture() const { return nullptr; }
    /// Whether the graphic uses texture coordinates beyond the texture's edges, so that the texture has to repeat.
    virtual bool RepeatsTexture() const { return false; }

    /// Whether the graphic blocks the pointer.
    bool RaycastTarget() const { return mRaycastTarget; }
    void SetRaycastTarget(bool hit) { mRaycastTarget = hit; }
    /// Whether the graphic is clipped by masks on its ancestors.
    bool Maskable() const { return mMaskable; }

    /// Returns the nearest canvas on the object or its ancestors; null if there is none.
    Canvas* GetCanvas() const;

    virtual void SetVerticesDirty();
    /// Call this when the graphic's preferred size has changed.
    virtual void SetLayoutDirty();
    /// Call this when the material or texture has changed.
    virtual void SetMaterialDirty();
    void SetAllDirty();

    /// Returns the mesh as it was last built.
    const VertexStream& GetMesh() const { return mMesh; }
    /// If the mesh is out of date, rebuilds it immediately.
    void Rebuild();

    FIELDS(Graphic, mColor, mMaterial, mRaycastTarget, mMaskable)
    void OnFieldsWritten() override { SetAllDirty(); }

protected:
    /// Fills an empty mesh. By default, adds a quad that covers the rectangle.
    virtual void OnPopulateMesh(VertexStream& mesh);
    /// Called after all mesh effects on the object have modified the mesh.
    virtual void OnFinishMesh(VertexStream&) {}
    virtual Material& DefaultMaterial() const;
    /// Returns a copy of `base` for a graphic inside `depth` nested stencil masks. `depth` is at least 1.
    virtual std::shared_ptr<Material> MaskedMaterial(Material& base, int depth) const;

    void OnEnable() override;
    void OnDisable() override;
    void OnRectangleResized() override;

private:
    friend class CanvasUpdate;
    friend class DrawListBuilder;

    /// Returns the material to draw with if the graphic is inside `depth` stencil masks.
    Material& MaterialAtDepth(int depth);

    Color mColor{1, 1, 1, 1};
    AssetRef<Material> mMaterial;
    bool mRaycastTarget = true;
    bool mMaskable = true;

    Color mDrawColor{1, 1, 1, 1};
    Color mTint{1, 1, 1, 1};
    VertexStream mMesh;
    /// The graphic's current material for use inside stencil masks. Held here because `StencilMaterial` doesn't keep
    /// its copies alive.
    std::shared_ptr<Material> mVariant;
    const Texture* mBuiltTexture = nullptr;
    /// Whether any vertex is visible, that is, not fully transparent.
    bool mHasVisibleVertex = false;
    bool mVerticesDirty = true;
    bool mQueued = false;
};

}  // namespace Quillory
