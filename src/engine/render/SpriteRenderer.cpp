/*
 * Derives a sprite's local rectangle and world bounds from its size, pivot and flips.
 */
#include "engine/render/SpriteRenderer.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

Rect SpriteRenderer::LocalRect() const {
    if (!sprite) return {};
    const Vector2 size = Scale(sprite->Size() / Sprite::kPixelsPerMetre, {flipX ? -1.0f : 1.0f, flipY ? -1.0f : 1.0f});
    // Size 2 by 1, pivot (0.5, 0), flipped in x: x is 1 and the width -2.
    return {-sprite->Pivot().x * size.x, -sprite->Pivot().y * size.y, size.x, size.y};
}

Bounds SpriteRenderer::WorldBounds() const {
    const Rect rect = LocalRect();
    // A flipped sprite has a negative size, but bounds need a positive one.
    return Bounds::OfSize({rect.Center().x, rect.Center().y, 0}, Abs({rect.width, rect.height, 0}))
        .Transformed(GetTransform().LocalToWorldMatrix());
}

REGISTER_COMPONENT(SpriteRenderer)

}  // namespace Quillory
