#include "engine/render/RenderSettings.h"

#include "engine/base/Runtime.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

namespace {

struct Lightings {
    std::vector<const RenderSettings*> enabled;
};

}  // namespace

RenderSettings& RenderSettings::Current() {
    return Runtime::State<RenderSettings>();
}

void SceneLighting::OnEnable() {
    Runtime::State<Lightings>().enabled.push_back(this);
    Current() = *this;
}

void SceneLighting::OnDisable() {
    auto& enabled = Runtime::State<Lightings>().enabled;
    const bool held = enabled.back() == this;
    std::erase(enabled, this);
    if (held) Current() = enabled.empty() ? RenderSettings() : *enabled.back();
}

REGISTER_COMPONENT(SceneLighting)

}  // namespace Quillory
