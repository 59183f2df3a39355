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
    TileAxis(float start, float length, float lowBorder, float highBorder, Vector2 outerUv, Vector2 innerUv) {
        const float sum = lowBorder + highBorder;
        const float fit = sum > length && sum != 0 ? length / sum : 1;
        low = {start, start + lowBorder * fit, outerUv.x, innerUv.x};
        high = {start + length - highBorder * fit, start + length, innerUv.y, outerUv.y};
        middle = {low.to, high.from, innerUv.x, innerUv.y};
    }

    /// Splits the section between the two borders into tiles. The last tile is cropped if it doesn't fit.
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
        const Vector4 border = (sprite ? sprite->Border() : Vector4()) * (1 / image.PixelsPerUnit());
        const Vector2 tile = (sprite ? sprite->Size() : Vector2{100, 100}) / image.PixelsPerUnit() -
                             Vector2{border.x + border.z, border.y + border.w};
        const Rect rect = Rectangle().GetRect();
        const TileAxis x(rect.x, rect.width, border.x, border.z, {outer.x, outer.XMax()}, {inner.x, inner.XMax()});
        const TileAxis y(rect.y, rect.height, border.y, border.w, {outer.y, outer.YMax()}, {inner.y, inner.YMax()});
        const std::vector<TileSpan> rows = y.Tiles(tile.y, std::max(0.0f, rowHeight - tile.y));

        mesh.Clear();
        const auto add = [&](const TileSpan& across, const TileSpan& up) {
            mesh.AddQuad({across.from, up.from}, {across.to, up.to}, image.GetColor(), {across.uvFrom, up.uvFrom},
                         {across.uvTo, up.uvTo});
        };
        if (image.FillCenter()) {
            TileSpan center = x.middle;
            if (center.from >= center.to) center.to = rect.x;
            for (const TileSpan& row : rows) add(center, {row.from, row.to, y.middle.uvFrom, y.middle.uvTo});
        }
        if (!image.HasBorder()) return;
        for (const TileSpan& row : rows) {
            for (const TileSpan& side : {x.low, x.high}) add(side, row);
        }
        for (const TileSpan& column : x.Tiles(tile.x, 0)) {
            for (const TileSpan& side : {y.low, y.high}) add(column, side);
        }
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
