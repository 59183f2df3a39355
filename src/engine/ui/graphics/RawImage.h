#pragma once

#include "engine/render/materials/Texture.h"
#include "engine/ui/Graphic.h"

namespace Quillory {

/// Shows a part of any texture, also one that a camera draws into.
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

/// Is hit like any graphic, and draws nothing.
class TouchCatcher final : public Graphic {
protected:
    void OnPopulateMesh(VertexStream&) override {}
};

}  // namespace Quillory
