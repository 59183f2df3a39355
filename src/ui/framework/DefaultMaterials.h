#pragma once

#include "engine/render/Material.h"

namespace Quillory {

/// The materials of every `Graphic`: `Runtime::State<DefaultMaterials>()`.
struct DefaultMaterials {
    Material plain;
    /// For pictures whose transparency lies in a texture of its own.
    Material splitAlpha;
};

}  // namespace Quillory
