/*
 * Packs font faces, fonts and sprite sets. Each converter first reads the file with the engine's
 * own classes, so that a mistake stops the packer, and then stores the bytes unchanged. Fonts and
 * sprite sets are JSON, so the paths in them are also collected as references.
 */
#include "../Converter.h"
#include "engine/text/Font.h"
#include "engine/text/FontFace.h"
#include "engine/text/FontFile.h"
#include "engine/text/SpriteSet.h"

namespace Quillory {

void ConvertFontFace(const Source& source, std::string bytes, BundleDraft& bundle) {
    // Constructed only to check the file; the object itself isn't used.
    const FontFace checked(AssetSource{.bytes = bytes});
    bundle.Add(source, FontFace::kAssetKind, std::move(bytes));
}

void ConvertFont(const Source& source, std::string bytes, BundleDraft& bundle) {
    FontFile::Read(bytes);
    CollectPaths(ParseJson(bytes), bundle.references);
    bundle.Add(source, Font::kAssetKind, std::move(bytes));
}

void ConvertSpriteSet(const Source& source, std::string bytes, BundleDraft& bundle) {
    const Json json = ParseJson(bytes);
    SpriteSet set;
    std::vector<std::string> errors;
    // Reading collects its errors in this list. Only the first one is reported.
    FieldContext context{.errors = &errors};
    SpriteSet::Fields().Read(json, &set, context);
    if (!errors.empty()) throw Error(errors[0]);
    CollectPaths(json, bundle.references);
    bundle.Add(source, SpriteSet::kAssetKind, std::move(bytes));
}

REGISTER_CONVERTER(TrueType, ".ttf", TargetBundle::Own, ConvertFontFace)
REGISTER_CONVERTER(TrueTypeCollection, ".ttc", TargetBundle::Own, ConvertFontFace)
REGISTER_CONVERTER(OpenType, ".otf", TargetBundle::Own, ConvertFontFace)
REGISTER_CONVERTER(Font, ".font", TargetBundle::Own, ConvertFont)
REGISTER_CONVERTER(SpriteSet, ".spriteset", TargetBundle::Own, ConvertSpriteSet)

}  // namespace Quillory
