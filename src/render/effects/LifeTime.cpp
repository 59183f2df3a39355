/*
 * Adds up frame times; a lifetime of 0 destroys the object in its first update.
 */
#include "render/effects/LifeTime.h"

#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"

namespace Quillory {

void LifeTime::Update() {
    m_UseTime += Time::DeltaTime();
    if (m_UseTime >= m_LifeTime) Object().Destroy();
}

REGISTER_COMPONENT(LifeTime)

}  // namespace Quillory
