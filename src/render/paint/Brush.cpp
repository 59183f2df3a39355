/*
 * Turns a brush's channel and tile index into the vectors that describe a splat.
 */
#include "render/paint/Brush.h"

#include "render/effects/EffectRandom.h"

namespace Quillory {

Vector4 Brush::getMask() const {
    const auto is = [&](int32_t channel) { return splatChannel == channel ? 1.0f : 0.0f; };
    return {is(0), is(1), is(2), is(3)};
}

// In a 4 by 4 texture, tile 6 gives a size of 0.25 by 0.25 and an offset of (0.5, 0.25). A
// negative index draws a new tile at each call.
Vector4 Brush::getTile() {
    if (splatIndex >= TileCount()) splatIndex = 0;
    const int32_t tile = splatIndex < 0 ? EffectRandom().Range(0, TileCount()) : splatIndex;
    const int32_t columns = std::max(splatsX, 1), rows = std::max(splatsY, 1);
    return {1.0f / float(columns), 1.0f / float(rows), float(tile % columns) / float(columns),
            float(tile / columns) / float(rows)};
}

}  // namespace Quillory
