#include "../Converter.h"
#include "engine/render/Sprite.h"
#include "engine/base/Error.h"

namespace Quillory {

namespace {

uint32_t BigEndian(const std::string& bytes, size_t at) {
    uint32_t value = 0;
    for (size_t i = at; i < at + 4; ++i) value = value << 8 | static_cast<unsigned char>(bytes[i]);
    return value;
}

Texture::Header SizeOfPng(const std::string& bytes) {
    constexpr std::string_view kMark = "\x89PNG\r\n\x1a\n";
    if (bytes.size() < 24 || !bytes.starts_with(kMark)) throw Error("no PNG picture");
    const Texture::Header size{BigEndian(bytes, 16), BigEndian(bytes, 20)};
    const auto possible = [](uint32_t length) { return length > 0 && length <= Texture::kLongest; };
    if (!possible(size.width) || !possible(size.height)) throw Error("a picture of impossible size");
    return size;
}

/// One picture with many sprites, told by "NAME.atlas" beside "NAME.png".
struct SheetSprite {
    std::string name;
    /// Left out: the path of the picture, "/" and the name.
    std::string path;
    Vector4 rect;
    Vector4 border;
    Vector2 pivot{0.5f, 0.5f};

    FIELDS(SheetSprite, name, path, rect, border, pivot)
};

struct Sheet {
    std::vector<SheetSprite> sprites;

    FIELDS(Sheet, sprites)
};

std::string PictureOf(const Source& source) {
    Source picture = source;
    picture.extension = ".png";
    return picture.AssetName();
}

}  // namespace

void ConvertPicture(const Source& source, std::string bytes, BundleDraft& bundle) {
    const Texture::Header size = SizeOfPng(bytes);
    bytes.insert(0, reinterpret_cast<const char*>(&size), sizeof size);
    bundle.Add(source, Texture::kAssetKind, std::move(bytes));
    // The whole picture can be shown as a sprite too.
    const SpriteInfo whole{source.AssetName(), {0, 0, float(size.width), float(size.height)}};
    bundle.writer.Add(source.AssetName(), std::string(Sprite::kAssetKind), PrintRecord(whole), source.Title());
}

void ConvertSheet(const Source& source, std::string bytes, BundleDraft& bundle) {
    Sheet sheet;
    std::vector<std::string> complaints;
    FieldContext context{.complaints = &complaints};
    Sheet::Fields().Read(ParseJson(bytes), &sheet, context);
    if (!complaints.empty()) throw Error(complaints[0]);
    RuntimeAtlasConfig atlas{source.Title(), source.relativePath};
    std::set<std::string> names;
    for (const SheetSprite& sprite : sheet.sprites) {
        if (!names.insert(sprite.name).second) throw Error("two sprites are called " + sprite.name);
        const SpriteInfo info{PictureOf(source), sprite.rect, sprite.border, sprite.pivot};
        bundle.writer.Add(sprite.name, std::string(Sprite::kAssetKind), PrintRecord(info), sprite.name);
        atlas.spriteInfos.push_back(
            {sprite.name, sprite.path.empty() ? source.relativePath + "/" + sprite.name : sprite.path});
    }
    bundle.atlases.push_back(std::move(atlas));
}

REGISTER_CONVERTER(Picture, ".png", Home::Folder, ConvertPicture)
REGISTER_CONVERTER(Sheet, ".atlas", Home::Own, ConvertSheet)

}  // namespace Quillory
