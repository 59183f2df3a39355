#pragma once

#include "engine/content/FieldList.h"
#include "engine/physics/Collider.h"

namespace Quillory {

/// Lists the walls that particle-based bullets can hit.
class SceneParticleTriggerHelper final : public Component {
public:
    std::vector<Ref<Collider>> triggerColliders;

    FIELDS(SceneParticleTriggerHelper, triggerColliders)
};

}  // namespace Quillory
