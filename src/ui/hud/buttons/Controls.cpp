#include "ui/hud/buttons/Controls.h"

#include "actions/runner/ActionV2Component.h"
#include "battle/BattleWorld.h"
#include "battle/combat/actor/StateComponent.h"
#include "battle/match/SceneComponent.h"
#include "battle/movement/LocalControlComponent.h"
#include "battle/weapons/CameraHelper.h"
#include "core/events/RaiseEvent.h"

namespace Quillory {

namespace HudUtil {

GameEntity* ControlledEntity() {
    auto* scene = GameCoreUtil::OfScene<SceneComponent>();
    const CameraHelper* rig = scene ? scene->cameraHelper() : nullptr;
    GameEntity* followed = rig ? rig->GetSubCamTarget() : nullptr;
    return followed ? followed : GameCoreUtil::LocalPlayer();
}

bool IsControllable(const GameEntity* entity) {
    const auto* control = entity ? entity->GetComponent<LocalControlComponent>() : nullptr;
    return control && control->Controllable;
}

void addSkillRequest(GameEntity& entity, int32_t actionId, bool isInterrupt) {
    if (auto* actions = entity.GetComponent<ActionV2Component>())
        (actionId >= 1 ? actions->Add(actionId) : actions->Remove(-actionId)).isInterrupt = isInterrupt;
}

void EndCharge(const GameEntity& entity) {
    if (auto* state = entity.GetComponent<StateComponent>()) state->RemoveState(State::Charge);
}

void CloseMenus() {
    RaiseEvent(Quillory_ECS_UI_ClosePhraseMenu);
}

}  // namespace HudUtil

}  // namespace Quillory
