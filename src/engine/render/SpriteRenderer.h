#pragma once

#include "engine/render/Renderer.h"
#include "engine/render/materials/Sprite.h"

namespace Quillory {

/// Draws a sprite in the x-y plane of its object, with the pivot at the origin.
class SpriteRenderer final : public Renderer {
public:
    SpriteRenderer() { shadowCastingMode = ShadowCastingMode::Off; }

    AssetRef<Sprite> sprite;
    Color color = Color::White();
    bool flipX = false;
    bool flipY = false;

    FIELDS_AND_BASE(SpriteRenderer, Renderer, sprite, color, flipX, flipY)

    /// Returns the rectangle that the sprite covers in local space, in metres. Its size is negative if the sprite is
    /// flipped.
    Rect LocalRect() const;
    Bounds WorldBounds() const override;
};

}  // namespace Quillory
