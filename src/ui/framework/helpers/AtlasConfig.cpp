/*
 * Turns the XML text of an atlas configuration into sprite records grouped by atlas, and can index
 * these records by path. Loading goes from the root element to its `Atlas` children, and makes a
 * sprite of each element inside them with the attribute and number helpers. The global setting for
 * bundles decides the form of the asset paths. Bad data ends the load with an `Error`, so a caller
 * gets either the whole configuration or nothing.
 */
#include "ui/framework/helpers/AtlasConfig.h"

#include <pugixml.hpp>

#include "assets/bundle/TextAsset.h"
#include "core/managers/AppParams.h"
#include "core/strings/ParseNumber.h"
#include "engine/base/Error.h"
#include "engine/base/Format.h"

namespace Quillory {

namespace {

std::optional<std::string> OptionalAttribute(const pugi::xml_node& element, const char* name) {
    const pugi::xml_attribute attribute = element.attribute(name);
    // An attribute that is present but empty gives an empty text, not `nullopt`, so
    // `RequiredAttribute` rejects only absent ones.
    return attribute ? std::optional<std::string>(attribute.value()) : std::nullopt;
}

std::string RequiredAttribute(const pugi::xml_node& element, const char* name) {
    if (auto value = OptionalAttribute(element, name)) return *value;
    throw Error(Format("The atlas configuration has a sprite or atlas without \"{0}\"", name));
}

/// Returns the first `count` numbers of a text such as "4,4,0,0". Throws `Error` if there are fewer.
Vector4 LeadingNumbers(const std::string& text, size_t count) {
    const auto pieces = SplitFields(text, ',');
    // Numbers that weren't asked for stay 0: the pivot "0.5,1" is read with a count of 2 and gives
    // {0.5, 1, 0, 0}.
    float numbers[4] = {};
    for (size_t i = 0; i < count; ++i) {
        const auto number = i < pieces.size() ? ParseDecimal<float>(pieces[i]) : std::nullopt;
        if (!number) throw Error(Format("\"{0}\" doesn't start with {1} numbers", text, count));
        numbers[i] = *number;
    }
    return {numbers[0], numbers[1], numbers[2], numbers[3]};
}

// With bundles, "Assets/Res/UI/c.png" becomes "UI/c": everything up to the base folder is dropped,
// and everything from the first dot after it.
std::string AtlasAssetPath(const std::string& file) {
    constexpr std::string_view kBase = "Assets/Res/";
    if (!AppParams::loadFromBundles) return file;
    const size_t base = file.find(kBase);
    const std::string below = base == file.npos ? file : file.substr(base + kBase.size());
    return below.substr(0, below.find('.'));
}

/// Reads a sprite from its XML element. Throws `Error` if a required attribute is missing or malformed.
SprInfo SpriteOfElement(const pugi::xml_node& element, const std::string& atlas) {
    const auto rectText = OptionalAttribute(element, "rect");
    const Vector4 rect = rectText ? LeadingNumbers(*rectText, 4) : Vector4();
    const Vector4 border = LeadingNumbers(RequiredAttribute(element, "border"), 4);
    const Vector4 pivot = LeadingNumbers(RequiredAttribute(element, "pivot"), 2);
    SprInfo sprite{
        .atlas = atlas, .rect = {rect.x, rect.y, rect.z, rect.w}, .border = border, .pivot = {pivot.x, pivot.y}};
    sprite.atlas_path = AtlasAssetPath(RequiredAttribute(element, "atlas_path"));
    sprite.name = RequiredAttribute(element, "name");
    sprite.path = RequiredAttribute(element, "path");
    sprite.sprMD5 = OptionalAttribute(element, "sprMD5");
    sprite.metaMD5 = OptionalAttribute(element, "metaMD5");
    return sprite;
}

}  // namespace

AtlasConfig LoadAtlasConfig(const TextAsset* asset) {
    if (!asset) return {};
    pugi::xml_document document;
    const pugi::xml_parse_result result = document.load_buffer(asset->Bytes().data(), asset->Bytes().size());
    if (!result) throw Error(Format("The atlas configuration is malformed: {0}", result.description()));
    AtlasConfig config;
    for (const pugi::xml_node& atlas : document.document_element().children("Atlas")) {
        const std::string name = RequiredAttribute(atlas, "name");
        // This creates an entry even for an atlas without sprites. A second element with the same
        // name adds to the same list.
        std::vector<SprInfo>& sprites = config[name];
        for (const pugi::xml_node& element : atlas.children()) sprites.push_back(SpriteOfElement(element, name));
    }
    return config;
}

std::map<std::string, SprInfo> ToSpritConfig(const AtlasConfig& atlas_config) {
    std::map<std::string, SprInfo> byPath;
    for (const auto& [atlas, sprites] : atlas_config) {
        for (const SprInfo& sprite : sprites) {
            // `emplace` keeps the first sprite and returns false if the path is taken, even by a
            // sprite of another atlas.
            if (!byPath.emplace(sprite.path, sprite).second) throw Error("Two sprites have the path " + sprite.path);
        }
    }
    return byPath;
}

}  // namespace Quillory
