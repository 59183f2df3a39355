/*
 * Draws one quad that stretches the `mUvRect` part of the texture over the whole rectangle.
 */
#include "engine/ui/graphics/RawImage.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

void RawImage::SetTexture(AssetRef<Texture> texture) {
    mTexture = std::move(texture);
    SetMaterialDirty();
}

bool RawImage::RepeatsTexture() const {
    // The edges 0 and 1 don't count: x = 0.5 with width 0.5 doesn't repeat, width 1 does.
    return mUvRect.x < 0 || mUvRect.y < 0 || mUvRect.XMax() > 1 || mUvRect.YMax() > 1;
}

void RawImage::OnPopulateMesh(VertexStream& mesh) {
    const Rect rect = Rectangle().GetRect();
    mesh.AddQuad(rect.Min(), rect.Max(), GetColor(), mUvRect.Min(), mUvRect.Max());
}

REGISTER_COMPONENT(RawImage)
REGISTER_COMPONENT(TouchCatcher)

}  // namespace Quillory
