#pragma once

#include "engine/render/materials/Texture.h"

namespace Quillory {

/// One kind of splat: its tile on a sheet, its size and turn, and its ink.
struct Brush {
    AssetRef<Texture> splatTexture;
    /// The columns and rows of the sheet.
    int32_t splatsX = 1, splatsY = 1;
    /// The tile on the sheet; -1 for any.
    int32_t splatIndex = -1;
    float splatScale = 1, splatRandomScaleMin = 1, splatRandomScaleMax = 1;
    /// The turn of a splat in degrees about the normal: always, and at random to either side.
    float splatRotation = 0, splatRandomRotation = 180;
    /// The ink's colour channel: 0 to 3 for red to alpha; any other paints no ink.
    int32_t splatChannel = 0;

    FIELDS(Brush, splatTexture, splatsX, splatsY, splatIndex, splatScale, splatRandomScaleMin, splatRandomScaleMax,
           splatRotation, splatRandomRotation, splatChannel)

    int32_t TileCount() const { return ToInt(double(std::max(splatsX, 1)) * std::max(splatsY, 1)); }
    Vector4 getMask() const;
    /// The tile's size and its corner on the sheet. An index beyond the sheet becomes 0.
    Vector4 getTile();
};

}  // namespace Quillory
