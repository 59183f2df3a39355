#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// One way in which a shader is used.
struct ShaderVariant {
    std::string shader;
    std::vector<std::string> keywords;

    FIELDS(ShaderVariant, shader, keywords)
};

/// The ways that the game uses, to be made ready ahead of the first picture.
struct ShaderVariantCollection {
    std::vector<ShaderVariant> variants;

    FIELDS(ShaderVariantCollection, variants)
};

}  // namespace Quillory
