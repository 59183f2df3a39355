#include "battle/actors/state/ActorExpComponent.h"

#include "battle/BattleWorld.h"
#include "battle/NotifyEvents.h"
#include "battle/events/ScoreEvents.h"
#include "core/events/RaiseEvent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/math/Numbers.h"

namespace Quillory {

void ActorExpComponent::SetData(const PbProtocol::ExpData& data) {
    // The server counts levels from 0.
    expDatas.push_back(
        {.index = data.index, .curExp = data.curExp, .curLevel = ToInt(data.curLevel + 1.0), .upExp = data.upExp});
}

class ActorExpNotifyEvent final : public NotifyEvent<ActorExpNotifyEvent> {
    void Handle(const Message* message) override {
        auto* reports = GetSceneComponent<ActorExpComponent>();
        if (!message || !reports) return;
        for (const PbProtocol::ExpData& data : message->expDatas) reports->SetData(data);
    }
};

/// Notifies the HUD of the actors' new experience and levels.
class PveActorExpSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    PveActorExpSystem() : CommonSystem(Matcher::AllOf<ActorExpComponent>()) {}

    void FixedExecute() override {
        for (GameEntity& entity : GetEntities()) TriggerUseExp(entity.actorExpComponent());
    }

private:
    static void TriggerUseExp(const Ref<ActorExpComponent>& reports) {
        // Check the component each time: a listener of the last event may have ended the battle.
        for (size_t i = 0; reports && i < reports->expDatas.size(); ++i) {
            const ActorExpComponent::Report& report = reports->expDatas[i];
            RaiseEvent(PveExpEvent{.actorIndex = report.index,
                                   .experience = report.curExp,
                                   .level = report.curLevel,
                                   .needed = report.upExp});
        }
        if (reports) reports->expDatas.clear();
    }
};

REGISTER_ENTITY_COMPONENT(ActorExpComponent)
REGISTER_NOTIFY_EVENT(ActorExpNotifyEvent)
REGISTER_SYSTEM(PveActorExpSystem)

}  // namespace Quillory
