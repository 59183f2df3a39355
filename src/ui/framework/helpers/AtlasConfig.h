#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/math/Rect.h"

namespace Quillory {

class TextAsset;

/// A sprite in the atlas configuration.
struct SprInfo {
    std::string atlas, atlas_path, name, path;
    std::optional<std::string> sprMD5, metaMD5;
    Rect rect;
    Vector4 border;
    Vector2 pivot;
};

/// Sprites by atlas name, in file order. Currently unused: the game finds its sprites through `RuntimeAtlasConfig`.
using AtlasConfig = std::map<std::string, std::vector<SprInfo>>;

/// Parses an atlas configuration. Returns an empty one if `asset` is null. Throws `Error` for malformed XML, a missing
/// attribute or an invalid number.
AtlasConfig LoadAtlasConfig(const TextAsset* asset);
/// Returns the sprites by path. Throws `Error` if two of them have the same path.
std::map<std::string, SprInfo> ToSpritConfig(const AtlasConfig& atlas_config);

}  // namespace Quillory
