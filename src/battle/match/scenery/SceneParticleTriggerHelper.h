#pragma once

#include "engine/content/FieldList.h"
#include "engine/physics/Collider.h"

namespace Quillory {

/// The walls that bullets made of particles have to hit.
class SceneParticleTriggerHelper final : public Component {
public:
    std::vector<Ref<Collider>> triggerColliders;

    FIELDS(SceneParticleTriggerHelper, triggerColliders)
};

}  // namespace Quillory
