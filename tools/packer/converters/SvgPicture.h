#pragma once

#include <string>
#include <vector>

#include "engine/content/FieldList.h"

namespace Quillory {

/// One sprite of a picture that holds many.
struct SheetSprite {
    std::string name;
    /// Left out: the path of the picture, "/" and the name.
    std::string path;
    /// Left, top, width, height in pixels.
    Vector4 rect;
    /// Left, bottom, right, top.
    Vector4 border;
    Vector2 pivot{0.5f, 0.5f};

    FIELDS(SheetSprite, name, path, rect, border, pivot)
};

/// An SVG drawing as pixels. Each `<symbol>` directly below its root becomes a sprite and gets a place on the picture.
struct SvgPicture {
    static constexpr int kLongest = 4096;

    /// Throws `Error` with the reason. Reads no other file.
    explicit SvgPicture(const std::string& text);

    std::string Png() const;

    int width = 0, height = 0;
    /// Red, green, blue and opacity, not premultiplied; the top row first.
    std::vector<uint8_t> pixels;
    std::vector<SheetSprite> sprites;
    /// The nine-slice border of the whole picture.
    Vector4 border;
};

}  // namespace Quillory
