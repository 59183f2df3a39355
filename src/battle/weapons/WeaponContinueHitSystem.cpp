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
            if (combo.hitStage == EContinueHitStage::Normal) {
                // After `continueHitCnt` attacks, the next one is the special hit.
                const bool isComboComplete = combo.shootCnt != 0 && combo.shootCnt % combo.continueHitCnt == 0;
                if (isComboComplete) HandleContinueHitStageChange(actor, EContinueHitStage::ContinuHit);
            } else if (combo.shootCnt > combo.continueHitCnt) {
                // The special hit was made. Restart the combo, which sets `shootCnt` to 0. This also happens if
                // `shootCnt` was already too high before the special hit, because attacks are counted even while the
                // weapon has no combo.
                HandleContinueHitStageChange(actor, EContinueHitStage::Normal);
            }
        }
    }

private:
    /// Makes the special hit ready (`ContinuHit`), or restarts the combo (`Normal`).
    static void HandleContinueHitStageChange(const GameEntity& actor, EContinueHitStage stage) {
        WeaponContinueHitComponent& combo = *actor.weaponContinueHitComponent();
        ActionV2Component& actions = *actor.actionV2Component();
        combo.lastHitStage = std::exchange(combo.hitStage, stage);
        if (stage == EContinueHitStage::Normal) {
            combo.shootCnt = 0;
            actions.Remove(combo.hitEffectActionId);
        } else {
            actions.Add(combo.hitEffectActionId);
            // Stop the running shoot action. For the next attack, `WeaponSystem` starts the special hit's action.
            if (const auto* weapon = actor.weaponComponent()) actions.Remove(weapon->shootActionID);
        }
        combo.UpdateHud();
    }
};

REGISTER_SYSTEM(WeaponContinueHitSystem)

}  // namespace Quillory
