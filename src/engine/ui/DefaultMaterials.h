#pragma once

#include "engine/render/materials/Material.h"

namespace Quillory {

/// Materials for graphics that have no material of their own. To get them, use `Runtime::State<DefaultMaterials>()`.
struct DefaultMaterials {
    const std::shared_ptr<Material> plain = std::make_shared<Material>(std::string("UI/Default"));
    /// For images whose alpha channel is in a separate texture.
    const std::shared_ptr<Material> splitAlpha = std::make_shared<Material>(std::string("UI/Default"));
};

}  // namespace Quillory
