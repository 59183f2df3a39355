#pragma once

#include "engine/base/NotBuiltYet.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// On the particles of a projectile of the monster mode, each of which is a bullet.
class PVE2ParticleBulletTrigger final : public Component {
public:
    /// Reports the bullets that still fly as exploded.
    void OnStop() { NotBuiltYet("PVE2ParticleBulletTrigger::OnStop"); }
};

}  // namespace Quillory
