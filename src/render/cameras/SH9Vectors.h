#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Ambient light as nine spherical harmonics, loaded from an ".asset" file.
struct SH9Vectors {
    std::vector<Vector4> coefficients;

    FIELDS(SH9Vectors, coefficients)
};

}  // namespace Quillory
