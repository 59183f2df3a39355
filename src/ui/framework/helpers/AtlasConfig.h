#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/math/Rect.h"

namespace Quillory {

class TextAsset;

/// One sprite of the atlas configuration.
struct SprInfo {
    std::string atlas, atlas_path, name, path;
    std::optional<std::string> sprMD5, metaMD5;
    Rect rect;
    Vector4 border;
    Vector2 pivot;
};

namespace Util {

/// By the atlas's name, in the order of the file. Nothing in the game reads it: it knows its sprites by
/// `RuntimeAtlasConfig`.
using AtlasConfig = std::map<std::string, std::vector<SprInfo>>;

/// Empty without an asset. Throws `Error` for a broken text, a missing attribute or a malformed number.
AtlasConfig LoadAtlasConfig(const TextAsset* asset);
/// By the sprite's path; throws `Error` for one that occurs twice.
std::map<std::string, SprInfo> ToSpritConfig(const AtlasConfig& atlas_config);

}  // namespace Util

}  // namespace Quillory
