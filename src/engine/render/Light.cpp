/*
 * Lights join a shared list when enabled and leave it when disabled, so the search for the sun
 * sees only enabled ones.
 */
#include "engine/render/Light.h"

#include "engine/scene/ComponentClass.h"
#include "engine/scene/EnabledList.h"

namespace Quillory {

std::span<Light* const> Light::All() {
    return EnabledList<Light>::All();
}

Light* Light::Sun() {
    Light* sun = nullptr;
    for (Light* light : All()) {
        // If intensities are equal, the earlier light stays.
        if (light->type == LightType::Directional && (!sun || light->intensity > sun->intensity)) sun = light;
    }
    return sun;
}

void Light::OnEnable() {
    EnabledList<Light>::Add(*this);
}

void Light::OnDisable() {
    EnabledList<Light>::Remove(*this);
}

REGISTER_COMPONENT(Light)

}  // namespace Quillory
