#pragma once

#include "engine/render/materials/Material.h"

namespace Quillory {

/// The materials of every `Graphic` without its own: `Runtime::State<DefaultMaterials>()`.
struct DefaultMaterials {
    const std::shared_ptr<Material> plain = std::make_shared<Material>(std::string("UI/Default"));
    /// For pictures whose transparency lies in a texture of its own.
    const std::shared_ptr<Material> splitAlpha = std::make_shared<Material>(std::string("UI/Default"));
};

}  // namespace Quillory
