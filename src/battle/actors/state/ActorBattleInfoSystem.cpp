#include "battle/BattleWorld.h"
#include "battle/GameCoreUtil.h"
#include "battle/NotifyEvents.h"
#include "battle/actors/state/ActorBattleInfoComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "core/events/RaiseEvent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"

namespace Quillory {

namespace {

bool IsOfLocalPlayer(const PbProtocol::ActorBattleInfo& entry) {
    const GameEntity* player = GameCoreUtil::LocalPlayer();
    return player && static_cast<int32_t>(player->Index()) == entry.index;
}

}  // namespace

class ActorBattleNotifyEvent final : public NotifyEvent<ActorBattleNotifyEvent> {
    void Handle(const Message* message) override {
        auto* statistics = GameCoreUtil::OfScene<ActorBattleInfoComponent>();
        SceneInfoComponent* scene = GameCoreUtil::GetSceneInfo();
        if (!message || !statistics || !scene) return;
        for (const PbProtocol::ActorBattleInfo& entry : message->actorBattleInfos) {
            statistics->SetData(entry);
            if (IsOfLocalPlayer(entry)) statistics->SetPlayerBattleInfo(entry);
            scene->AddActorBattleInfo(entry);
        }
    }
};

/// Tells the HUD whose statistics have changed.
class ActorBattleInfoSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    ActorBattleInfoSystem() : CommonSystem(Matcher::AllOf<ActorBattleInfoComponent>()) {}

    void FixedExecute() override {
        for (GameEntity& entity : GetEntities()) {
            const Ref<ActorBattleInfoComponent> statistics = entity.actorBattleInfoComponent();
            while (statistics && !statistics->actorBattleInfos.empty()) {
                const PbProtocol::ActorBattleInfo entry = std::move(statistics->actorBattleInfos.front());
                statistics->actorBattleInfos.pop_front();
                if (IsOfLocalPlayer(entry)) TriggerBattleInfo(entry);
                RaiseEvent(Quillory_ECS_UI_BattleInfoChange, [&](EvtParam& param) { param.iParam = entry.index; });
            }
        }
    }

private:
    /// `oParam` is a `const std::vector<int32_t>*`.
    static void TriggerBattleInfo(const PbProtocol::ActorBattleInfo& entry) {
        RaiseEvent(Quillory_ECS_UI_BattleInfoNotify, [&](EvtParam& param) {
            param.iParam = entry.index;
            param.iParam2 = entry.killCount;
            param.iParam3 = entry.deadCount;
            param.iParam4 = entry.hurtValue;
            param.oParam = &entry.waveEnergy;
        });
    }
};

REGISTER_NOTIFY_EVENT(ActorBattleNotifyEvent)
REGISTER_SYSTEM(ActorBattleInfoSystem)

}  // namespace Quillory
