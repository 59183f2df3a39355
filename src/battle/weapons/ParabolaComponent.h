#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// On what flies along a curve, such as the bullets of skills.
class ParabolaComponent final : public IComponent {
public:
    /// The flight has ended.
    bool m_bEnd = false;
};

}  // namespace Quillory
