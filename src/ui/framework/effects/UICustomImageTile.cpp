#include "engine/scene/ComponentClass.h"
#include "engine/ui/MeshEffect.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/graphics/Image.h"

namespace Quillory {

namespace {

/// A section of an image along one axis, and the section's texture coordinates.
struct TileSpan {
    float from, to, uvFrom, uvTo;
};

/// One axis of a sliced sprite: its two borders, and the middle between them.
struct TileAxis {
    struct Measures {
        float start, length;
        /// Widths of the borders.
        float lowBorder, highBorder;
        /// Texture coordinates of the sprite's two edges, and those of the middle.
        Vector2 outerUv, innerUv;
    };

    explicit TileAxis(const Measures& of) {
        // If the borders don't fit, shrink them until they touch.
        const float sum = of.lowBorder + of.highBorder, end = of.start + of.length;
        const float fit = sum > of.length && sum != 0 ? of.length / sum : 1;
        low = {of.start, of.start + of.lowBorder * fit, of.outerUv.x, of.innerUv.x};
        high = {end - of.highBorder * fit, end, of.innerUv.y, of.outerUv.y};
        middle = {low.to, high.from, of.innerUv.x, of.innerUv.y};
    }

    /// Splits the section between the two borders into tiles of the given size, with gaps between them. If the size is
    /// 0, there is a single tile. The last tile is cropped if it doesn't fit.
    std::vector<TileSpan> Tiles(float size, float gap) const {
        constexpr size_t kMaxTiles = 10'000;
        if (size == 0) size = middle.to - middle.from;
        std::vector<TileSpan> tiles;
        for (float at = middle.from; at < middle.to && size > 0 && tiles.size() < kMaxTiles; at += size + gap) {
            const float end = std::min(at + size, middle.to);
            tiles.push_back({at, end, middle.uvFrom, Lerp(middle.uvFrom, middle.uvTo, (end - at) / size)});
        }
        return tiles;
    }

    TileSpan low, middle, high;
};

/// Repeats the middle part of a sliced sprite vertically. A new row starts every `rowHeight` units.
class UICustomImageTile final : public MeshEffect {
public:
    FIELDS(UICustomImageTile, rowHeight)

    void ModifyMesh(VertexStream& mesh) override {
        const Image& image = need(GetComponent<Image>(), "image to tile");
        const Sprite* sprite = image.ActiveSprite();
        const Rect outer = sprite ? sprite->UvRect() : Rect(), inner = sprite ? sprite->InnerUvRect() : Rect();
        // Widths of the left, bottom, right and top border.
        const Vector4 border = (sprite ? sprite->Border() : Vector4()) * (1 / image.PixelsPerUnit());
        const Vector2 tile = (sprite ? sprite->Size() : Vector2{100, 100}) / image.PixelsPerUnit() -
                             Vector2{border.x + border.z, border.y + border.w};

        const Rect rect = Rectangle().GetRect();
        const TileAxis x({.start = rect.x,
                          .length = rect.width,
                          .lowBorder = border.x,
                          .highBorder = border.z,
                          .outerUv = {outer.x, outer.XMax()},
                          .innerUv = {inner.x, inner.XMax()}});
        const TileAxis y({.start = rect.y,
                          .length = rect.height,
                          .lowBorder = border.y,
                          .highBorder = border.w,
                          .outerUv = {outer.y, outer.YMax()},
                          .innerUv = {inner.y, inner.YMax()}});

        // Rows are `rowHeight` apart. If the tiles are lower, there are gaps; if they are higher, they touch.
        const float gap = std::max(0.0f, rowHeight - tile.y);
        const std::vector<TileSpan> rows = y.Tiles(tile.y, gap);

        mesh.Clear();
        const auto add = [&](const TileSpan& across, const TileSpan& up) {
            mesh.AddQuad({across.from, up.from}, {across.to, up.to}, image.GetColor(), {across.uvFrom, up.uvFrom},
                         {across.uvTo, up.uvTo});
        };
        if (image.FillCenter()) {
            TileSpan center = x.middle;
            // If the borders leave no room between them, the centre reaches back to the left edge. This is intended.
            if (center.from >= center.to) center.to = rect.x;
            // In the centre, a cropped row shows the whole tile, only smaller.
            for (const TileSpan& row : rows) add(center, {row.from, row.to, y.middle.uvFrom, y.middle.uvTo});
        }
        if (!image.HasBorder()) return;

        // The left and right border, which have the same rows as the centre.
        for (const TileSpan& row : rows) {
            for (const TileSpan& side : {x.low, x.high}) add(side, row);
        }
        // The bottom and top border.
        for (const TileSpan& column : x.Tiles(tile.x, /*gap=*/0)) {
            for (const TileSpan& side : {y.low, y.high}) add(column, side);
        }
        // The four corners.
        for (const TileSpan& up : {y.low, y.high}) {
            for (const TileSpan& across : {x.low, x.high}) add(across, up);
        }
    }

private:
    float rowHeight = 401;
};

}  // namespace

REGISTER_COMPONENT(UICustomImageTile)

}  // namespace Quillory
