#pragma once

#include "engine/render/Renderer.h"
#include "engine/render/materials/Sprite.h"

namespace Quillory {

/// Shows a sprite in the x-y plane of its object, with its pivot at the origin.
class SpriteRenderer final : public Renderer {
public:
    SpriteRenderer() { shadowCastingMode = ShadowCastingMode::Off; }

    AssetRef<Sprite> sprite;
    Color color = Color::White();
    bool flipX = false;
    bool flipY = false;

    FIELDS_AND_BASE(SpriteRenderer, Renderer, sprite, color, flipX, flipY)

    /// From the sprite's bottom left to its top right corner, in metres; a flipped size is below zero.
    Rect LocalRect() const;
    Bounds WorldBounds() const override;
};

}  // namespace Quillory
