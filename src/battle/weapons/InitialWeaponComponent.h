#pragma once

#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// The weapon that an actor holds.
class InitialWeaponComponent final : public IComponent {
public:
    /// The weapon's row, which the tables own; none before the first weapon.
    const PbProtocol::WeaponInfosData* weaponInfosData = nullptr;

    const PbProtocol::WeaponInfosData* GetWeaponInfosData() const { return weaponInfosData; }

    void Reactivate(Entity&) override { InternalDestroy(); }
    void InternalDestroy() override { weaponInfosData = nullptr; }
};

}  // namespace Quillory
