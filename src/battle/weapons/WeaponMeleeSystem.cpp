#include "actions/runner/ActionV2Component.h"
#include "battle/events/WeaponEvents.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/WeaponMeleeComponent.h"
#include "core/events/RaiseEvent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/time/Time.h"

namespace Quillory {

/// Performs a melee attack each time the button has been pressed and released, limited by the weapon's fire rate.
class WeaponMeleeSystem final : public CommonSystem<GameEntity>, public IExecuteSystem {
public:
    WeaponMeleeSystem()
        : CommonSystem(Matcher::AllOf<WeaponMeleeComponent, WeaponComponent, TransformComponent, WeaponReloadComponent,
                                      LocalControlComponent, ForwardComponent, ActorDataComponent>()) {}

    void Execute() override {
        for (GameEntity& actor : GetEntities()) {
            WeaponMeleeComponent& melee = *actor.weaponMeleeComponent();
            WeaponComponent& weapon = *actor.weaponComponent();
            if (Time::Now() - melee.lastTriger < weapon.fireRate) continue;
            melee.isMeleeTriger = false;
            if (weapon.enable && melee.pressDown != 0 && melee.pressUp != 0) Strike(actor, melee, weapon);
        }
    }

private:
    /// Starts the action of a blow. A fully charged blow has its own action. Nothing sets `isCharge` yet; before it is
    /// used, the weapon's charging times have to be converted from milliseconds to seconds here.
    static void Strike(const GameEntity& actor, WeaponMeleeComponent& melee, WeaponComponent& weapon) {
        constexpr int32_t kChargeEndAction = 151;
        const bool isCharged = std::exchange(melee.isCharge, false);
        const bool isFullyCharged =
            isCharged && Time::Now() - melee.pressDown - weapon.chargeTimeMin >= weapon.chargeTimeMax;
        if (isCharged) HadleAction(actor, kChargeEndAction);
        HadleAction(actor, isFullyCharged ? weapon.chargeShootActionID : weapon.shootActionID);
        melee.isMeleeTriger = true;
        melee.lastTriger = weapon.lastShootTime = Time::Now();
        melee.pressDown = melee.pressUp = 0;
        if (isCharged) RaiseEvent(MeleeChargeEvent{.isCharging = false});
    }

    static void HadleAction(const GameEntity& actor, int32_t actionId) {
        if (auto* actions = actor.actionV2Component()) actions->Add(actionId);
    }
};

REGISTER_SYSTEM(WeaponMeleeSystem)

}  // namespace Quillory
