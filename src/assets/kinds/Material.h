#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// A shader with its values.
struct Material : Tracked {
    std::string name;
    std::string shader;
    int renderQueue = 2000;
    std::vector<std::string> keywords;
    std::map<std::string, float> floats;
    std::map<std::string, Color> colors;
    /// By asset path.
    std::map<std::string, std::string> textures;

    FIELDS(Material, name, shader, renderQueue, keywords, floats, colors, textures)
};

}  // namespace Quillory
