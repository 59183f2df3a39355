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

/// The sprites by the name of their atlas, in the order of the file. Nothing in the game reads this: it knows its
/// sprites by `RuntimeAtlasConfig`.
using AtlasConfig = std::map<std::string, std::vector<SprInfo>>;

/// Reads a configuration; empty without an asset. Throws `Error` for broken text, a missing attribute or a bad number.
AtlasConfig LoadAtlasConfig(const TextAsset* asset);
/// The sprites by their paths; throws `Error` for a path that occurs twice.
std::map<std::string, SprInfo> ToSpritConfig(const AtlasConfig& atlas_config);

}  // namespace Quillory
