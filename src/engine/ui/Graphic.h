#pragma once

#include "engine/render/materials/Material.h"
#include "engine/ui/UIBehaviour.h"
#include "engine/ui/VertexStream.h"

namespace Quillory {

/// What a canvas draws and the pointer hits; one on an object. Its mesh is built after the layouts of the frame in
/// which it was marked, with or without a canvas.
class Graphic : public UIBehaviour {
public:
    /// That of the vertices: a change builds the mesh anew.
    const Color& GetColor() const { return mColor; }
    void SetColor(const Color& color);
    /// Multiplies the mesh when it is drawn: a change builds nothing.
    const Color& DrawColor() const { return mDrawColor; }
    void SetDrawColor(const Color& color);
    float DrawAlpha() const { return mDrawColor.a; }
    void SetDrawAlpha(float alpha) { SetDrawColor({mDrawColor.r, mDrawColor.g, mDrawColor.b, alpha}); }
    /// One more such colour, with which a `Selectable` shows its state.
    const Color& Tint() const { return mTint; }
    void SetTint(const Color& tint);

    /// Its own, or else the default.
    Material& GetMaterial() const;
    const AssetRef<Material>& OwnMaterial() const { return mMaterial; }
    /// None stands for the default.
    void SetMaterial(AssetRef<Material> material);
    /// What is drawn: on or below a stencil mask, a variant that was copied from the material.
    Material& MaterialForRendering();
    /// None is white.
    virtual const Texture* MainTexture() const { return nullptr; }
    /// Whether it shows more than the texture once, and so needs what lies beyond its edges.
    virtual bool RepeatsTexture() const { return false; }

    /// Whether it stands in the way of the pointer.
    bool RaycastTarget() const { return mRaycastTarget; }
    void SetRaycastTarget(bool hit) { mRaycastTarget = hit; }
    /// Whether the masks above it cut its picture.
    bool Maskable() const { return mMaskable; }

    /// The nearest one, on the object or above it.
    Canvas* GetCanvas() const;

    virtual void SetVerticesDirty();
    /// The size that it would like has changed.
    virtual void SetLayoutDirty();
    /// Its material or texture has changed.
    virtual void SetMaterialDirty();
    void SetAllDirty();

    /// As last built.
    const VertexStream& GetMesh() const { return mMesh; }
    /// Builds a marked mesh now.
    void Rebuild();

    FIELDS(Graphic, mColor, mMaterial, mRaycastTarget, mMaskable)
    void OnFieldsWritten() override { SetAllDirty(); }

protected:
    /// Fills the empty mesh. This one covers the rectangle.
    virtual void OnPopulateMesh(VertexStream& mesh);
    /// After the mesh effects of the object.
    virtual void OnFinishMesh(VertexStream&) {}
    virtual Material& DefaultMaterial() const;
    /// The variant of `base` for a graphic below `depth` stencil masks, at least one: see `StencilMaterial`.
    virtual std::shared_ptr<Material> MaskedMaterial(Material& base, int depth) const;

    void OnEnable() override;
    void OnDisable() override;
    void OnRectangleResized() override;

private:
    friend class CanvasUpdate;
    friend class DrawListBuilder;

    Material& MaterialAtDepth(int depth);

    Color mColor{1, 1, 1, 1};
    AssetRef<Material> mMaterial;
    bool mRaycastTarget = true;
    bool mMaskable = true;

    Color mDrawColor{1, 1, 1, 1};
    Color mTint{1, 1, 1, 1};
    VertexStream mMesh;
    /// Held so that it stays shared.
    std::shared_ptr<Material> mVariant;
    const Texture* mBuiltTexture = nullptr;
    /// Whether a vertex is not clear.
    bool mMeshShows = false;
    bool mVerticesDirty = true;
    bool mQueued = false;
};

}  // namespace Quillory
