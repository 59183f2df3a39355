#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/base/NotBuiltYet.h"

namespace Quillory {

/// The rounds of an actor's weapons.
class WeaponReloadComponent final : public IComponent {
public:
    /// Of the weapon in use.
    int32_t remainCount() const { return mRemainCount; }
    bool IsReloading() const { return isReloading; }
    void SetIsReloading(bool reloading) { isReloading = reloading; }
    /// Fills the magazine.
    void Reload() { NotBuiltYet("WeaponReloadComponent::Reload"); }

private:
    int32_t mRemainCount = 999;
    bool isReloading = false;
};

}  // namespace Quillory
