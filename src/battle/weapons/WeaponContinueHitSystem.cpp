#include "actions/runner/ActionV2Component.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/WeaponContinueHitComponent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"

namespace Quillory {

/// Enables the special hit when a combo is complete, and restarts the combo after the special hit.
class WeaponContinueHitSystem final : public CommonSystem<GameEntity>, public IExecuteSystem {
public:
    WeaponContinueHitSystem() : CommonSystem(Matcher::AllOf<WeaponContinueHitComponent, ActionV2Component>()) {}

    void Execute() override {
        for (GameEntity& actor : GetEntities()) {
            WeaponContinueHitComponent& combo = *actor.weaponContinueHitComponent();
            if (combo.continueHitCnt == 0) continue;
            if (combo.hitStage != EContinueHitStage::Normal) {
                if (combo.shootCnt > combo.continueHitCnt)
                    HandleContinueHitStageChange(actor, EContinueHitStage::Normal);
            } else if (combo.shootCnt != 0 && combo.shootCnt % combo.continueHitCnt == 0) {
                HandleContinueHitStageChange(actor, EContinueHitStage::ContinuHit);
            }
        }
    }

private:
    static void HandleContinueHitStageChange(const GameEntity& actor, EContinueHitStage stage) {
        WeaponContinueHitComponent& combo = *actor.weaponContinueHitComponent();
        ActionV2Component& actions = *actor.actionV2Component();
        combo.lastHitStage = std::exchange(combo.hitStage, stage);
        if (stage == EContinueHitStage::Normal) {
            combo.shootCnt = 0;
            actions.Remove(combo.hitEffectActionId);
        } else {
            actions.Add(combo.hitEffectActionId);
            if (const auto* weapon = actor.weaponComponent()) actions.Remove(weapon->shootActionID);
        }
        combo.UpdateHud();
    }
};

REGISTER_SYSTEM(WeaponContinueHitSystem)

}  // namespace Quillory
