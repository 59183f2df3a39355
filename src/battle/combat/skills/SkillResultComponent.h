#pragma once

#include <vector>

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// IDs of skills that the local player has tried to use since the last fixed step, but that the server has rejected.
/// Attached to the scene entity.
class SkillResultComponent final : public IComponent {
public:
    std::vector<int32_t> SkillTbIDs;
};

}  // namespace Quillory
