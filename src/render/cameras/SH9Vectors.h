#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// The light from all sides, as nine spherical harmonics; an ".asset" file.
struct SH9Vectors {
    std::vector<Vector4> coefficients;

    FIELDS(SH9Vectors, coefficients)
};

}  // namespace Quillory
