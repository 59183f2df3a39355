#pragma once

#include "engine/render/materials/Texture.h"

namespace Quillory {

/// The look of a splat: its texture tile, size, rotation and ink.
struct Brush {
    AssetRef<Texture> splatTexture;
    /// Columns and rows of tiles in `splatTexture`.
    int32_t splatsX = 1, splatsY = 1;
    /// Index of the tile in `splatTexture`; -1 for a random one.
    int32_t splatIndex = -1;
    float splatScale = 1, splatRandomScaleMin = 1, splatRandomScaleMax = 1;
    /// Rotation about the normal in degrees. For splats from particles, a random angle of up to `splatRandomRotation`
    /// in either direction is added.
    float splatRotation = 0, splatRandomRotation = 180;
    /// Colour channel of the ink, from 0 for red to 3 for alpha. For any other value, no ink is painted.
    int32_t splatChannel = 0;

    FIELDS(Brush, splatTexture, splatsX, splatsY, splatIndex, splatScale, splatRandomScaleMin, splatRandomScaleMax,
           splatRotation, splatRandomRotation, splatChannel)

    int32_t TileCount() const { return ToInt(double(std::max(splatsX, 1)) * std::max(splatsY, 1)); }
    Vector4 getMask() const;
    /// Returns the tile's size and offset in the texture. Resets `splatIndex` to 0 if it is too high.
    Vector4 getTile();
};

}  // namespace Quillory
