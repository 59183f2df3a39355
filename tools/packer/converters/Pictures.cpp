/*
 * Turns pictures into textures and sprites. A PNG gets a size header and is also offered as one
 * sprite that covers it; a drawing is rendered to a PNG first and then takes the same path.
 * Sprites inside a picture come from an ".atlas" file or from the symbols of a drawing. They refer
 * to their picture by asset name and are listed in the bundle's atlases.
 */
#include "../Converter.h"
#include "SvgPicture.h"
#include "engine/base/Error.h"
#include "engine/render/materials/Sprite.h"

namespace Quillory {

namespace {

// Reads four bytes, the highest first: 00 00 01 2C gives 300. The caller must make sure that they
// exist. Without the cast, a byte from 80 up could be sign-extended and spoil the higher bits.
uint32_t BigEndian(const std::string& bytes, size_t at) {
    uint32_t value = 0;
    for (size_t i = at; i < at + 4; ++i) value = value << 8 | static_cast<unsigned char>(bytes[i]);
    return value;
}

Texture::Header SizeOfPng(const std::string& bytes) {
    constexpr std::string_view kMark = "\x89PNG\r\n\x1a\n";
    // The width is at byte 16 and the height at byte 20, so 24 bytes are the least that can be
    // read below.
    if (bytes.size() < 24 || !bytes.starts_with(kMark)) throw Error("not a PNG file");
    if (bytes.find("IEND") == bytes.npos) throw Error("the picture is truncated");
    const Texture::Header size{BigEndian(bytes, 16), BigEndian(bytes, 20)};
    const auto possible = [](uint32_t length) { return length > 0 && length <= Texture::kMaxSide; };
    if (!possible(size.width) || !possible(size.height)) throw Error("the picture has an invalid size");
    return size;
}

/// Contents of an ".atlas" file: the sprites in the picture with the same name.
struct Sheet {
    std::vector<SheetSprite> sprites;

    FIELDS(Sheet, sprites)
};

// Returns the asset name of the PNG beside a sheet: "Atlas/Icons.atlas" gives
// "assets/res/atlas/icons.png".
std::string PictureOf(const Source& source) {
    Source picture = source;
    picture.extension = ".png";
    return picture.AssetName();
}

void AddPicture(const Source& source, std::string bytes, const Vector4& border, BundleDraft& bundle) {
    const Texture::Header size = SizeOfPng(bytes);
    // The header goes in front of the PNG data, in the packer's own byte order.
    bytes.insert(0, reinterpret_cast<const char*>(&size), sizeof size);
    bundle.Add(source, Texture::kAssetKind, std::move(bytes));
    // Also make the whole picture available as a sprite.
    const SpriteInfo whole{source.AssetName(), {0, 0, float(size.width), float(size.height)}, border};
    // The sprite has the same asset name as the texture and differs from it by its kind.
    bundle.writer.Add(source.AssetName(), std::string(Sprite::kAssetKind), PrintRecord(whole), source.Title());
}

/// Adds the sprites of a sheet to the bundle, and lists them for the game's index of all sprites.
void AddSprites(const Source& source, const std::vector<SheetSprite>& sprites, BundleDraft& bundle) {
    RuntimeAtlasConfig atlas{source.Title(), source.relativePath};
    std::set<std::string> names;
    for (const SheetSprite& sprite : sprites) {
        if (!names.insert(sprite.name).second) throw Error("two sprites have the name " + sprite.name);
        const SpriteInfo info{PictureOf(source), sprite.rect, sprite.border, sprite.pivot};
        bundle.writer.Add(sprite.name, std::string(Sprite::kAssetKind), PrintRecord(info), sprite.name);
        // A sprite without a path of its own gets one below the sheet: Coin in "Atlas/Icons"
        // becomes "Atlas/Icons/Coin".
        atlas.spriteInfos.push_back(
            {sprite.name, sprite.path.empty() ? source.relativePath + "/" + sprite.name : sprite.path});
    }
    bundle.atlases.push_back(std::move(atlas));
}

}  // namespace

void ConvertPicture(const Source& source, std::string bytes, BundleDraft& bundle) {
    AddPicture(source, std::move(bytes), {}, bundle);
}

void ConvertDrawing(const Source& source, std::string bytes, BundleDraft& bundle) {
    const SvgPicture drawing(bytes);
    Source picture = source;
    // Store the rendered picture under the ".png" name, because that is where PictureOf points the
    // drawing's sprites.
    picture.extension = ".png";
    AddPicture(picture, drawing.Png(), drawing.border, bundle);
    if (!drawing.sprites.empty()) AddSprites(source, drawing.sprites, bundle);
}

void ConvertSheet(const Source& source, std::string bytes, BundleDraft& bundle) {
    Sheet sheet;
    std::vector<std::string> errors;
    FieldContext context{.errors = &errors};
    Sheet::Fields().Read(ParseJson(bytes), &sheet, context);
    if (!errors.empty()) throw Error(errors[0]);
    AddSprites(source, sheet.sprites, bundle);
}

REGISTER_CONVERTER(Picture, ".png", TargetBundle::Folder, ConvertPicture)
REGISTER_CONVERTER(Drawing, ".svg", TargetBundle::Own, ConvertDrawing)
REGISTER_CONVERTER(Sheet, ".atlas", TargetBundle::Own, ConvertSheet)

}  // namespace Quillory
