#pragma once

#include <vector>

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// Skills of the local player that the server has rejected since the last fixed step. Belongs to the scene entity.
class SkillResultComponent final : public IComponent {
public:
    std::vector<int32_t> SkillTbIDs;
};

}  // namespace Quillory
