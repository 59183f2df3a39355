#pragma once

#include "engine/render/materials/Texture.h"
#include "engine/ui/Graphic.h"

namespace Quillory {

/// Shows a texture or a part of it. The texture may be one that a camera renders to.
class RawImage : public Graphic {
public:
    const AssetRef<Texture>& GetTexture() const { return mTexture; }
    void SetTexture(AssetRef<Texture> texture);
    const Texture* MainTexture() const override { return mTexture.Get(); }
    bool RepeatsTexture() const override;

    FIELDS_AND_BASE(RawImage, Graphic, mTexture, mUvRect)

protected:
    void OnPopulateMesh(VertexStream& mesh) override;

private:
    AssetRef<Texture> mTexture;
    Rect mUvRect{0, 0, 1, 1};
};

/// An invisible graphic that blocks the pointer.
class TouchCatcher final : public Graphic {
protected:
    void OnPopulateMesh(VertexStream&) override {}
};

}  // namespace Quillory
