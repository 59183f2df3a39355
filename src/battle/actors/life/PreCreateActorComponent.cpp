#include "battle/actors/life/PreCreateActorComponent.h"

#include "battle/BattleHelpers.h"
#include "battle/NotifyEvents.h"
#include "battle/actors/life/ActorRecords.h"
#include "battle/actors/state/EntitySurvivalComponent.h"
#include "battle/effects/EffectLevelManager.h"
#include "battle/events/MapEvents.h"
#include "core/events/RaiseEvent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

using namespace PbProtocol;

void PreCreateActorComponent::SetData(const ActorInfo& info, int64_t createTime) {
    time = createTime;
    position = ActorRecords::PositionOf(*info.posData);
    gameEntityIndex = info.index;
    isNew = true;
}

void PreCreateActorComponent::InternalDestroy() {
    auto* effects = EffectLevelManager::sharedInstance();
    if (PreCreateGfxObj && effects) effects->RemoveEffect(preCreatGfx, PreCreateGfxObj.Get());
}

/// Handles the announcement of actors that will appear soon. `createTimeList[i]` is the time at which
/// `actorInfoList[i]` will appear. At that time, the server sends the actor again, and `ActorRecords::updateActor`
/// creates it.
class PreCreateActorNotifyEvent final : public NotifyEvent<PreCreateActorNotifyEvent> {
    void Handle(const Message* message) override {
        if (!message) return;
        for (size_t i = 0; i < std::min(message->actorInfoList.size(), message->createTimeList.size()); ++i) {
            const ActorInfo& info = message->actorInfoList[i];
            if (!info.actorBaseData || !info.posData) continue;
            GameEntity& entity = ActorRecords::GetOrCreateEntity(info);
            entity.AddComponent<PreCreateActorComponent>()->SetData(info, message->createTimeList[i]);
            // After a reconnect, the server repeats the announcement, so don't remove the entity.
            if (auto* survival = entity.entitySurvivalComponent()) survival->SetSurvivalState(SurvivalState::Alive);
        }
    }
};

/// Shows where an air drop or a cowboy hat is about to appear.
class PreCreateActorSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    PreCreateActorSystem() : CommonSystem(Matcher::AllOf<PreCreateActorComponent>()) {}

    /// The server announces some actors before they appear. Notifies the player of new announcements.
    void FixedExecute() override {
        for (GameEntity& entity : GetEntities()) {
            PreCreateActorComponent& announced = *entity.preCreateActorComponent();
            if (!announced.isNew) continue;
            announced.isNew = false;
            switch (GameModelId()) {
                // An air drop.
                case EGameModeType_BattleRoyale:
                case EGameModeType_BattleRoyaleMulti: CreateGfx(entity, announced); break;
                // The hat for which the players fight in these modes.
                case EGameModeType_CowBoy:
                case EGameModeType_CowBoyMulti: TriggerCowHatPreCreate(announced); break;
            }
        }
    }

private:
    /// Marks the position of an air drop with an effect, and notifies the HUD.
    static void CreateGfx(GameEntity& entity, PreCreateActorComponent& announced) {
        if (announced.PreCreateGfxObj) {
            announced.PreCreateGfxObj->GetTransform().SetPosition(announced.position);
        } else if (auto* effects = EffectLevelManager::sharedInstance()) {
            announced.PreCreateGfxObj =
                effects->AddEffect(announced.preCreatGfx, &entity, announced.position, {.autoDeallocate = false});
        }
        RaiseEvent(BattleRoyalePreCreateEvent{
            .boxIndex = announced.gameEntityIndex, .time = announced.time, .position = announced.position});
    }

    static void TriggerCowHatPreCreate(const PreCreateActorComponent& announced) {
        RaiseEvent(CowHatPreCreateEvent{.time = announced.time, .position = announced.position});
    }
};

REGISTER_ENTITY_COMPONENT(PreCreateActorComponent)
REGISTER_NOTIFY_EVENT(PreCreateActorNotifyEvent)
REGISTER_SYSTEM(PreCreateActorSystem)

}  // namespace Quillory
