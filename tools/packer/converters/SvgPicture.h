#pragma once

#include <string>
#include <vector>

#include "engine/content/FieldList.h"

namespace Quillory {

/// One of several sprites in a picture.
struct SheetSprite {
    std::string name;
    /// The sprite's asset path. If empty, the picture's path followed by "/" and the name.
    std::string path;
    /// Left, top, width, height in pixels.
    Vector4 rect;
    /// Nine-slice border: left, bottom, right, top.
    Vector4 border;
    Vector2 pivot{0.5f, 0.5f};

    FIELDS(SheetSprite, name, path, rect, border, pivot)
};

/// An SVG drawing, rendered to pixels. If the root contains `<symbol>` elements, each of them becomes a sprite, and all
/// sprites are arranged in one picture.
struct SvgPicture {
    static constexpr int kMaxSize = 4096;

    /// Renders the drawing from the text of an SVG file. Throws `Error` with the reason if the drawing is invalid.
    /// Doesn't read any other file.
    explicit SvgPicture(const std::string& text);

    std::string Png() const;

    int width = 0, height = 0;
    /// RGBA, not premultiplied. Starts with the top row.
    std::vector<uint8_t> pixels;
    std::vector<SheetSprite> sprites;
    /// The nine-slice border of the whole picture.
    Vector4 border;
};

}  // namespace Quillory
