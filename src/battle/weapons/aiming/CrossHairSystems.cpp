#include "battle/movement/VelocityComponent.h"
#include "battle/movement/input/InputComponent.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/aiming/WeaponCrossHairComponent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"
#include "ecs/world/GameSystems.h"
#include "engine/time/Time.h"

namespace Quillory {

/// Updates the local player's crosshair, and copies its radius to the weapon, where it determines the spread.
class WeaponCrossHairSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    WeaponCrossHairSystem()
        : CommonSystem(Matcher::AllOf<VelocityComponent, InputComponent, WeaponCrossHairComponent, WeaponComponent>()) {
    }

    void FixedExecute() override {
        for (GameEntity& player : GetEntities()) {
            WeaponCrossHairComponent& crossHair = *player.weaponCrossHairComponent();
            crossHair.SetMoving(player.velocityComponent()->Velocity() != Vector3() ||
                                player.inputComponent()->tmpDir.Length() != 0);
            crossHair.HandleShootingStatus();
            crossHair.HandleMovingStatus();
            // The shots spread in proportion to the radius.
            player.weaponComponent()->scatter = crossHair.GetCrossHairRadius();
            // Show or hide the mark for an enemy that is too far away.
            crossHair.IsShowCannotFireImage();
            crossHair.ChangeColor();
        }
    }
};

class WeaponCrossHairUpdateSystem final : public CommonSystem<GameEntity>, public IExecuteSystem {
public:
    WeaponCrossHairUpdateSystem() : CommonSystem(Matcher::AllOf<WeaponCrossHairComponent>()) {}

    void Execute() override {
        for (GameEntity& player : GetEntities()) player.weaponCrossHairComponent()->UpdateCrossHair(Time::DeltaTime());
    }
};

REGISTER_SYSTEM(WeaponCrossHairSystem)
REGISTER_SYSTEM(WeaponCrossHairUpdateSystem)

}  // namespace Quillory
