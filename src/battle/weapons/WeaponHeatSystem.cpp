#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/WeaponHeatComponent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"
#include "ecs/world/GameSystems.h"
#include "engine/time/Time.h"

namespace Quillory {

/// Disables rotary weapons that overheat, enables them again after a while, and cools weapons that aren't firing.
class WeaponHeatSystem final : public CommonSystem<GameEntity>, public IExecuteSystem {
public:
    WeaponHeatSystem() : CommonSystem(Matcher::AllOf<WeaponHeatComponent, WeaponComponent>()) {}

    void Execute() override {
        for (GameEntity& actor : GetEntities()) {
            const Ref heat(actor.weaponHeatComponent());
            if (!heat->needCal) continue;
            HandleWeaponOverHeat(*heat, *actor.weaponComponent());
            if (heat) HandleWeaponReduce(*heat, *actor.weaponComponent());
        }
    }

private:
    /// Disables a weapon that has become too hot, and enables it again after `dizzyTime` seconds.
    static void HandleWeaponOverHeat(WeaponHeatComponent& heat, WeaponComponent& weapon) {
        const bool isTooHot = heat.heatCnt >= heat.maxHeatCnt && !heat.bBanOverHeat;
        if (weapon.isFiring && isTooHot) {
            weapon.requestCancelShootAction(/*isForceCancel=*/true);
            weapon.enable = weapon.isTrigger = false;
            heat.bOverHeat = true;
        } else if (heat.bOverHeat) {
            heat.dizzyTimeDiff += Time::DeltaTime();
        }
        const bool isUsableAgain = heat.bOverHeat && heat.dizzyTimeDiff >= heat.dizzyTime;
        if (!isUsableAgain) return;

        weapon.SetEnabled(true);
        heat.bOverHeat = false;
        heat.dizzyTimeDiff = 0;
        heat.AddWeaponHeat(-static_cast<float>(heat.dizzyReduceCnt));
    }

    /// Lets the weapon cool down by 1 every `unIntReduceInterval` seconds, starting some time after the last shot.
    static void HandleWeaponReduce(WeaponHeatComponent& heat, const WeaponComponent& weapon) {
        if (weapon.isFiring || heat.bOverHeat || Time::Now() - weapon.lastShootTime < heat.reduceInterval) return;
        heat.reduceTimeDiff += Time::DeltaTime();
        if (heat.reduceTimeDiff < heat.unIntReduceInterval || heat.heatCnt <= 0) return;
        heat.reduceTimeDiff = 0;
        heat.AddWeaponHeat(-1);
    }
};

REGISTER_SYSTEM(WeaponHeatSystem)

}  // namespace Quillory
