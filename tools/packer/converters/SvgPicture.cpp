#include "SvgPicture.h"

#include <librsvg/rsvg.h>
#include <bit>
#include <climits>
#include <pugixml.hpp>
#include <sstream>
#include <stb_image_write.h>

#include "engine/base/Error.h"

namespace Quillory {

namespace {

/// Width in pixels of the margin around each sprite. The margin repeats the sprite's edge, so that filtering doesn't
/// blend in neighbouring sprites.
constexpr int kSpriteMargin = 2;

std::vector<float> NumbersOf(const pugi::xml_attribute& attribute) {
    std::string text = attribute.value();
    std::ranges::replace(text, ',', ' ');
    std::istringstream words(text + " ");
    std::vector<float> numbers;
    for (float number; !(words >> std::ws).eof(); numbers.push_back(number)) {
        if (!(words >> number)) throw Error(Format("{0}=\"{1}\" must contain only numbers", attribute.name(), text));
    }
    return numbers;
}

int SideOf(double length, const std::string& what) {
    if (!(length >= 1 && length <= SvgPicture::kMaxSize)) {
        throw Error(Format("{0} needs a width and a height from 1 to {1} pixels", what, SvgPicture::kMaxSize));
    }
    return int(std::lround(length));
}

/// Reads the nine-slice border: one number for all sides, or four for left, bottom, right and top.
Vector4 BorderOf(const pugi::xml_node& node, int width, int height, const std::string& what) {
    std::vector<float> sides = NumbersOf(node.attribute("data-border"));
    if (sides.size() <= 1) sides.assign(4, sides.empty() ? 0 : float(sides[0]));
    if (sides.size() != 4 || std::ranges::min(sides) < 0 || sides[0] + sides[2] > width ||
        sides[1] + sides[3] > height) {
        throw Error("the border does not fit " + what);
    }
    return {sides[0], sides[1], sides[2], sides[3]};
}

/// Reads a sprite's name, size, border and pivot from the attributes of its `<symbol>`.
SheetSprite ReadSymbol(const pugi::xml_node& symbol) {
    SheetSprite sprite{.name = symbol.attribute("id").value()};
    if (sprite.name.empty()) throw Error("a symbol has no id");
    const std::string what = "the symbol " + sprite.name;
    const std::vector<float> box = NumbersOf(symbol.attribute("viewBox"));
    if (box.size() != 4) throw Error(what + " needs a viewBox");
    const int width = SideOf(box[2], what), height = SideOf(box[3], what);
    sprite.rect = {0, 0, float(width), float(height)};
    sprite.border = BorderOf(symbol, width, height, what);
    const std::vector<float> pivot = NumbersOf(symbol.attribute("data-pivot"));
    if (pivot.size() == 2) sprite.pivot = {pivot[0], pivot[1]};
    else if (!pivot.empty()) throw Error("the pivot of " + what + " must consist of two numbers");
    return sprite;
}

/// Places the sprites in rows. Returns the total height, or INT_MAX if they don't fit.
int PlaceSprites(std::vector<SheetSprite>& sprites, int width) {
    int x = 0, y = 0, rowHeight = 0;
    for (SheetSprite& sprite : sprites) {
        const int across = int(sprite.rect.z) + 2 * kSpriteMargin;
        if (across > width || y > SvgPicture::kMaxSize) return INT_MAX;
        if (x + across > width) {
            x = 0;
            y += std::exchange(rowHeight, 0);
        }
        sprite.rect.x = float(x + kSpriteMargin);
        sprite.rect.y = float(y + kSpriteMargin);
        x += across;
        rowHeight = std::max(rowHeight, int(sprite.rect.w) + 2 * kSpriteMargin);
    }
    return y + rowHeight;
}

/// Arranges the sprites in one picture, and changes the drawing so that it shows each symbol in its place.
void LayOutSheet(pugi::xml_node root, SvgPicture& picture) {
    // Sort the sprites by height, so that the rows waste little space.
    std::ranges::stable_sort(picture.sprites, std::greater(), [](const SheetSprite& sprite) { return sprite.rect.w; });
    // Use the smallest width at which the picture isn't higher than wide.
    picture.width = 16;
    picture.height = PlaceSprites(picture.sprites, picture.width);
    while (picture.height > picture.width) {
        picture.width *= 2;
        if (picture.width > SvgPicture::kMaxSize) throw Error("the sprites do not fit into one picture");
        picture.height = PlaceSprites(picture.sprites, picture.width);
    }
    // The width is a power of two. Round the height up to one, too: software renderers compile each shader again for
    // textures with other sizes, which would delay a frame.
    picture.height = int(std::bit_ceil(unsigned(picture.height)));
    for (const char* name : {"width", "height", "viewBox"}) root.remove_attribute(name);
    root.append_attribute("width") = picture.width;
    root.append_attribute("height") = picture.height;
    for (const SheetSprite& sprite : picture.sprites) {
        // Clip each symbol to its box, because the renderer also draws what is outside.
        const std::string clip = "box-of-" + std::to_string(&sprite - picture.sprites.data());
        pugi::xml_node path = root.append_child("clipPath"), group = root.append_child("g");
        path.append_attribute("id") = clip.c_str();
        group.append_attribute("clip-path") = ("url(#" + clip + ")").c_str();
        group.append_child("use").append_attribute("href") = ("#" + sprite.name).c_str();
        for (pugi::xml_node node : {path.append_child("rect"), group.first_child()}) {
            node.append_attribute("x") = sprite.rect.x;
            node.append_attribute("y") = sprite.rect.y;
            node.append_attribute("width") = sprite.rect.z;
            node.append_attribute("height") = sprite.rect.w;
        }
    }
}

/// Throws `Error` if the drawing refers to a missing element, because the renderer would silently ignore that.
void CheckReferences(const pugi::xml_document& document) {
    std::unordered_set<std::string_view> ids;
    for (const pugi::xpath_node& id : document.select_nodes("//@id")) {
        if (!ids.insert(id.attribute().value()).second)
            throw Error(Format("two elements have the id {0}", id.attribute().value()));
    }
    for (const pugi::xpath_node& found : document.select_nodes("//@*")) {
        const std::string_view name = found.attribute().name();
        std::string_view target = found.attribute().value();
        if (target.starts_with("url(#")) target = target.substr(4, target.find(')') - 4);
        else if (name != "href" && !name.ends_with(":href")) continue;
        if (target.starts_with("data:") || (target.starts_with('#') && ids.contains(target.substr(1)))) continue;
        throw Error(Format("it refers to {0}, which the drawing does not contain", target));
    }
}

[[noreturn]] void ThrowSvgError(GError* error) {
    const std::unique_ptr<GError, void (*)(GError*)> owner(error, g_error_free);
    std::string reason = error ? error->message : "it cannot be drawn";
    std::erase(reason, '\n');
    throw Error(reason);
}

/// Renders the drawing to `pixels`, which then contain premultiplied BGRA.
void Render(const std::string& text, SvgPicture& picture) {
    GError* error = nullptr;
    // Don't set a base URL for the drawing, so that the renderer can't load other files.
    const std::unique_ptr<RsvgHandle, void (*)(void*)> handle(
        rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(text.data()), text.size(), &error), g_object_unref);
    if (!handle) ThrowSvgError(error);
    rsvg_handle_set_dpi(handle.get(), 96);
    const bool isSheet = picture.width != 0;  // `LayOutSheet` has set the size.
    if (!isSheet) {
        // Use the attributes "width" and "height", or the size of the "viewBox" if they are missing.
        double width = 0, height = 0;
        if (!rsvg_handle_get_intrinsic_size_in_pixels(handle.get(), &width, &height)) {
            gboolean hasBox = false;
            RsvgRectangle box{};
            rsvg_handle_get_intrinsic_dimensions(handle.get(), nullptr, nullptr, nullptr, nullptr, &hasBox, &box);
            width = hasBox ? box.width : 0;
            height = box.height;
        }
        picture.width = SideOf(width, "the drawing");
        picture.height = SideOf(height, "the drawing");
    }
    picture.pixels.resize(size_t(4) * picture.width * picture.height);
    cairo_surface_t* surface = cairo_image_surface_create_for_data(picture.pixels.data(), CAIRO_FORMAT_ARGB32,
                                                                   picture.width, picture.height, 4 * picture.width);
    cairo_t* canvas = cairo_create(surface);
    const RsvgRectangle viewport{0, 0, double(picture.width), double(picture.height)};
    const bool drawn = rsvg_handle_render_document(handle.get(), canvas, &viewport, &error);
    cairo_destroy(canvas);
    cairo_surface_destroy(surface);
    if (!drawn) ThrowSvgError(error);
}

/// Converts premultiplied BGRA to straight RGBA. Transparent pixels take the colour of their most opaque neighbour.
/// Otherwise, filtering would draw a dark edge around every shape.
void StraightenColors(SvgPicture& picture) {
    uint8_t* const begin = picture.pixels.data();
    const ptrdiff_t size = ptrdiff_t(picture.pixels.size()), row = 4 * picture.width;
    for (uint8_t* pixel = begin; pixel != begin + size; pixel += 4) {
        const int alpha = pixel[3], blue = pixel[0];
        if (alpha == 0) continue;
        pixel[0] = uint8_t((pixel[2] * 255 + alpha / 2) / alpha);
        pixel[1] = uint8_t((pixel[1] * 255 + alpha / 2) / alpha);
        pixel[2] = uint8_t((blue * 255 + alpha / 2) / alpha);
    }
    const ptrdiff_t around[] = {-4, 4, -row, row, -row - 4, -row + 4, row - 4, row + 4};
    for (ptrdiff_t at = 0; at < size; at += 4) {
        if (begin[at + 3] != 0) continue;
        int maxAlpha = 0;
        for (const ptrdiff_t step : around) {
            if (at + step < 0 || at + step >= size || begin[at + step + 3] <= maxAlpha) continue;
            maxAlpha = begin[at + step + 3];
            std::memcpy(begin + at, begin + at + step, 3);
        }
    }
}

void FillMargin(SvgPicture& picture, const Vector4& rect) {
    const int left = int(rect.x), top = int(rect.y), right = left + int(rect.z) - 1, bottom = top + int(rect.w) - 1;
    const auto pixel = [&](int x, int y) { return &picture.pixels[4 * (size_t(y) * picture.width + x)]; };
    for (int y = top - kSpriteMargin; y <= bottom + kSpriteMargin; ++y) {
        for (int x = left - kSpriteMargin; x <= right + kSpriteMargin; ++x) {
            if (x == left && y >= top && y <= bottom) x = right + 1;
            std::memcpy(pixel(x, y), pixel(std::clamp(x, left, right), std::clamp(y, top, bottom)), 4);
        }
    }
}

}  // namespace

SvgPicture::SvgPicture(const std::string& text) {
    pugi::xml_document document;
    if (const auto result = document.load_buffer(text.data(), text.size()); !result) {
        const auto end = text.begin() + std::clamp<ptrdiff_t>(result.offset, 0, text.size());
        throw Error(Format("line {0}: {1}", std::count(text.begin(), end, '\n') + 1, result.description()));
    }
    const pugi::xml_node root = document.child("svg");
    if (!root) throw Error("this is not an SVG drawing");
    CheckReferences(document);
    for (const pugi::xml_node& symbol : root.children("symbol")) sprites.push_back(ReadSymbol(symbol));
    if (!sprites.empty()) LayOutSheet(root, *this);

    std::ostringstream complete;
    document.save(complete, "", pugi::format_raw);
    Render(complete.str(), *this);
    border = BorderOf(root, width, height, "the drawing");
    StraightenColors(*this);
    for (const SheetSprite& sprite : sprites) FillMargin(*this, sprite.rect);
}

std::string SvgPicture::Png() const {
    std::string png;
    const auto append = [](void* to, void* bytes, int count) {
        static_cast<std::string*>(to)->append(static_cast<const char*>(bytes), size_t(count));
    };
    if (!stbi_write_png_to_func(append, &png, width, height, 4, pixels.data(), 4 * width)) throw Error("out of memory");
    return png;
}

}  // namespace Quillory
