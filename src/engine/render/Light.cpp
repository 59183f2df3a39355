#include "engine/render/Light.h"

#include "engine/render/RenderNotices.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

std::span<Light* const> Light::All() {
    return RenderNotices::Get().lights;
}

Light* Light::Sun() {
    Light* sun = nullptr;
    for (Light* light : All()) {
        if (light->type == LightType::Directional && (!sun || light->intensity > sun->intensity)) sun = light;
    }
    return sun;
}

void Light::OnEnable() {
    RenderNotices::Get().lights.push_back(this);
}

void Light::OnDisable() {
    std::erase(RenderNotices::Get().lights, this);
}

REGISTER_COMPONENT(Light)

}  // namespace Quillory
