#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/NotifyEvents.h"
#include "battle/actors/state/ActorBattleInfoComponent.h"
#include "battle/events/ScoreEvents.h"
#include "battle/match/SceneInfoComponent.h"
#include "core/events/RaiseEvent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"

namespace Quillory {

namespace {

bool IsOfLocalPlayer(const PbProtocol::ActorBattleInfo& entry) {
    const GameEntity* player = LocalPlayer();
    return player && static_cast<int32_t>(player->Index()) == entry.index;
}

}  // namespace

/// Stores the statistics that the server sends.
class ActorBattleNotifyEvent final : public NotifyEvent<ActorBattleNotifyEvent> {
    void Handle(const Message* message) override {
        auto* statistics = GetSceneComponent<ActorBattleInfoComponent>();
        SceneInfoComponent* scene = GetSceneInfo();
        if (!message || !statistics || !scene) return;
        for (const PbProtocol::ActorBattleInfo& entry : message->actorBattleInfos) {
            statistics->SetData(entry);
            if (IsOfLocalPlayer(entry)) statistics->SetPlayerBattleInfo(entry);
            scene->AddActorBattleInfo(entry);
        }
    }
};

/// Notifies the HUD of changed statistics, such as the number of kills.
class ActorBattleInfoSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    ActorBattleInfoSystem() : CommonSystem(Matcher::AllOf<ActorBattleInfoComponent>()) {}

    void FixedExecute() override {
        for (GameEntity& entity : GetEntities()) {
            const Ref<ActorBattleInfoComponent> statistics = entity.actorBattleInfoComponent();
            // Check the component each time: a listener of the last event may have ended the battle.
            while (statistics && !statistics->actorBattleInfos.empty()) {
                const PbProtocol::ActorBattleInfo entry = std::move(statistics->actorBattleInfos.front());
                statistics->actorBattleInfos.pop_front();
                if (IsOfLocalPlayer(entry)) TriggerBattleInfo(entry);
                RaiseEvent(Quillory_ECS_UI_BattleInfoChange, [&](EvtParam& param) { param.iParam = entry.index; });
            }
        }
    }

private:
    /// Reports the local player's own statistics.
    static void TriggerBattleInfo(const PbProtocol::ActorBattleInfo& entry) {
        RaiseEvent(BattleInfoNotifyEvent{.playerIndex = entry.index,
                                         .kills = entry.killCount,
                                         .deaths = entry.deadCount,
                                         .damage = entry.hurtValue,
                                         .waveEnergy = &entry.waveEnergy});
    }
};

REGISTER_NOTIFY_EVENT(ActorBattleNotifyEvent)
REGISTER_SYSTEM(ActorBattleInfoSystem)

}  // namespace Quillory
