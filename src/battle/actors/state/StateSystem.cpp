#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/life/ActorLife.h"
#include "battle/actors/state/StateComponent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

/// Handles the latest status that the server has sent for each actor.
class StateSystem final : public CommonSystem<GameEntity>,
                          public IFixedExecuteSystem,
                          public IOnPauseFixedUpdateSystem {
public:
    StateSystem() : CommonSystem(Matcher::AllOf<StateComponent>()) {}

    void FixedExecute() override {
        for (GameEntity& entity : GetEntities()) {
            const int32_t status = entity.stateComponent()->GetNewState();
            if (status == PbProtocol::EActorStatus_None || entity.BeDestory()) continue;
            // Clear the status first, so that it isn't handled again after an error, and so that a new status isn't
            // lost if it arrives during the call.
            entity.stateComponent()->SetNewState(PbProtocol::EActorStatus_None);
            switch (status) {
                case PbProtocol::EActorStatus_Normal: ActorLife::HandleNormalState(entity); break;
                case PbProtocol::EActorStatus_Dead: ActorLife::HandleDeadState(entity, reviveTime); break;
                case PbProtocol::EActorStatus_Destroy: ActorLife::HandleDestroyState(entity); break;
            }
        }
    }

    /// Handles the local player's revival in the monster mode, where the player's death pauses the battle.
    void OnPauseFixedUpdate() override {
        GameEntity* player = LocalPlayer();
        StateComponent* state = player ? player->stateComponent() : nullptr;
        if (!state || GameModelId() != PbProtocol::EGameModeType_PVE) return;
        if (!state->HaveState(State::Dead) || state->GetNewState() != PbProtocol::EActorStatus_Normal) return;
        state->SetNewState(PbProtocol::EActorStatus_None);
        ActorLife::HandleNormalState(*player);
    }

private:
    float reviveTime = 0;
};

REGISTER_SYSTEM(StateSystem)

}  // namespace Quillory
