#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// A shader, and the keywords to compile it with.
struct ShaderVariant {
    std::string shader;
    std::vector<std::string> keywords;

    FIELDS(ShaderVariant, shader, keywords)
};

/// The shader variants that the game uses, so that they can be compiled before the first frame.
struct ShaderVariantCollection {
    std::vector<ShaderVariant> variants;

    FIELDS(ShaderVariantCollection, variants)
};

}  // namespace Quillory
