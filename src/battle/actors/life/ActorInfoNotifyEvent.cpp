#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/NotifyEvents.h"
#include "battle/actors/life/ActorRecords.h"
#include "battle/actors/life/KillInfoComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/loading/InitBattleComponent.h"
#include "battle/movement/input/InputStateComponent.h"
#include "engine/base/Debug.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

/// Creates and updates the battle's actors from the server's records.
class ActorInfoNotifyEvent final : public NotifyEvent<ActorInfoNotifyEvent> {
    void Handle(const Message* message) override {
        // Check `scene` again before each use: a listener may end the battle, which destroys the component.
        const Ref<SceneInfoComponent> scene = GetSceneInfo();
        if (!message || !scene) return;
        scene->SetSceneStatus(message->sceneStatus);

        // No actors appear while players are still joining the room or choosing where to land.
        if (message->sceneStatus < PbProtocol::ESceneStatus_WaitPlayerShowTime) return;

        for (const PbProtocol::ActorInfo& info : message->actorInfoList) {
            try {
                if (scene) ActorRecords::updateActor(info);
            } catch (const std::exception& error) {
                Debug::LogException(error, "actor " + std::to_string(info.index));
            }
        }
        if (scene && message->isEnterRoom) OnCompleteActorList(*message);
    }

    /// Handles the complete list of actors, which the server sends after the player has entered the room or
    /// reconnected.
    static void OnCompleteActorList(const Message& message) {
        // After a reconnect, this removes the actors that the server hasn't sent again.
        GetFightGame()->isStartCheckEntitySurvival = true;

        // Start the death actions of players who were already dead.
        auto* kills = GetSceneComponent<KillInfoComponent>();
        for (const PbProtocol::ActorInfo& info : message.actorInfoList) {
            const GameEntity* actor = FindEntity(info.index);
            const bool isRole = info.actorBaseData && info.actorBaseData->actorType == PbProtocol::EActorType_Role;
            if (kills && isRole && actor && HasState(*actor, State::Dead)) kills->AddAlreadyDead(info.index);
        }

        // After a reconnect, make the local player send a move even if they stand still, because other clients may not
        // know their position.
        auto* input = GetFightGame()->isReconnect && LocalPlayer() ? LocalPlayer()->inputStateComponent() : nullptr;
        if (input) input->IsPositionUnknown = true;
        // If the match hasn't started yet, show again that the player is waiting for the others. This has no effect
        // when the player enters for the first time, because the opening sequence hasn't started.
        if (auto* opening = GetSceneComponent<InitBattleComponent>()) opening->OnReconnect();
    }
};

REGISTER_NOTIFY_EVENT(ActorInfoNotifyEvent)

}  // namespace Quillory
