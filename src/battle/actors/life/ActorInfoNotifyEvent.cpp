#include "battle/ActorFacts.h"
#include "battle/BattleFacts.h"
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

/// Where the actors of a battle come from.
class ActorInfoNotifyEvent final : public NotifyEvent<ActorInfoNotifyEvent> {
    void Handle(const Message* message) override {
        // Gone when a listener ends the battle.
        const Ref<SceneInfoComponent> scene = GetSceneInfo();
        if (!message || !scene) return;
        scene->SetSceneStatus(message->sceneStatus);
        if (message->sceneStatus < PbProtocol::ESceneStatus_WaitPlayerShowTime) return;
        for (const PbProtocol::ActorInfo& info : message->actorInfoList) {
            try {
                if (scene) ActorRecords::updateActor(info);
            } catch (const std::exception& error) {
                Debug::LogException(error, "actor " + std::to_string(info.index));
            }
        }
        if (scene && message->isEnterRoom) OnWholeList(*message);
    }

    /// The answer to who enters the room, or comes back after a broken link.
    static void OnWholeList(const Message& message) {
        GetFightGame()->isStartCheckEntitySurvival = true;
        auto* kills = OfScene<KillInfoComponent>();
        for (const PbProtocol::ActorInfo& info : message.actorInfoList) {
            const GameEntity* actor = FindEntity(info.index);
            // A new actor does not know his type before the next step.
            const bool isRole = info.actorBaseData && info.actorBaseData->actorType == PbProtocol::EActorType_Role;
            if (kills && isRole && actor && HasState(*actor, State::Dead)) kills->AddFound(info.index);
        }
        auto* input = GetFightGame()->isReconnect && LocalPlayer() ? LocalPlayer()->inputStateComponent() : nullptr;
        if (input) input->IsPlaceUnknown = true;
        if (auto* start = OfScene<InitBattleComponent>()) start->OnReturn();
    }
};

REGISTER_NOTIFY_EVENT(ActorInfoNotifyEvent)

}  // namespace Quillory
