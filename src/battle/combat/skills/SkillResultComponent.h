#pragma once

#include <vector>

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// The skills of the local player that the server has refused since the last fixed step; on the scene entity.
class SkillResultComponent final : public IComponent {
public:
    std::vector<int32_t> SkillTbIDs;
};

}  // namespace Quillory
