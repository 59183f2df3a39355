#pragma once

#include "ecs/world/BattleTurns.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// The weapon that an actor holds.
class InitialWeaponComponent final : public IComponent, public IBattleTurns {
public:
    /// The weapon's row, which the tables own; none before the first weapon.
    const PbProtocol::WeaponInfosData* weaponInfosData = nullptr;
    int32_t level = 0;

    const PbProtocol::WeaponInfosData* GetWeaponInfosData() const { return weaponInfosData; }
    int32_t GetLevel() const { return level; }

    void OnGameOver(GameEntity&) override;
};

}  // namespace Quillory
