/*
 * Keeps the current settings equal to a copy taken from the last enabled lighting component.
 */
#include "engine/render/RenderSettings.h"

#include "engine/scene/ComponentClass.h"
#include "engine/scene/EnabledList.h"

namespace Quillory {

using Lightings = EnabledList<SceneLighting>;

RenderSettings& RenderSettings::Current() {
    return Runtime::State<RenderSettings>();
}

void SceneLighting::OnEnable() {
    Lightings::Remove(*this);
    Lightings::Add(*this);
    // Copies only the `RenderSettings` part.
    Current() = *this;
}

void SceneLighting::OnDisable() {
    // Check this before the removal, which can change the last entry.
    const bool wasCurrent = Lightings::Last() == this;
    Lightings::Remove(*this);
    if (wasCurrent) Current() = Lightings::Last() ? *Lightings::Last() : RenderSettings();
}

REGISTER_COMPONENT(SceneLighting)

}  // namespace Quillory
