#include "battle/actors/life/PreCreateActorComponent.h"

#include "battle/BattleHelpers.h"
#include "battle/NotifyEvents.h"
#include "battle/actors/life/ActorRecords.h"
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

class PreCreateActorNotifyEvent final : public NotifyEvent<PreCreateActorNotifyEvent> {
    void Handle(const Message* message) override {
        if (!message) return;
        for (size_t i = 0; i < std::min(message->actorInfoList.size(), message->createTimeList.size()); ++i) {
            const ActorInfo& info = message->actorInfoList[i];
            if (!info.actorBaseData || !info.posData) continue;
            ActorRecords::GetOrCreateEntity(info).AddComponent<PreCreateActorComponent>()->SetData(
                info, message->createTimeList[i]);
        }
    }
};

/// Shows where an air drop or a cowboy hat is about to appear.
class PreCreateActorSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    PreCreateActorSystem() : CommonSystem(Matcher::AllOf<PreCreateActorComponent>()) {}

    void FixedExecute() override {
        for (GameEntity& entity : GetEntities()) {
            PreCreateActorComponent& coming = *entity.preCreateActorComponent();
            if (!std::exchange(coming.isNew, false)) continue;
            switch (GameModelId()) {
                case EGameModeType_BattleRoyale:
                case EGameModeType_BattleRoyaleMulti: CreateGfx(entity, coming); break;
                case EGameModeType_CowBoy:
                case EGameModeType_CowBoyMulti: TriggerCowHatPreCreate(coming); break;
            }
        }
    }

private:
    static void CreateGfx(GameEntity& entity, PreCreateActorComponent& coming) {
        if (coming.PreCreateGfxObj) {
            coming.PreCreateGfxObj->GetTransform().SetPosition(coming.position);
        } else if (auto* effects = EffectLevelManager::sharedInstance()) {
            coming.PreCreateGfxObj =
                effects->AddEffect(coming.preCreatGfx, &entity, coming.position, false, -1, false, 1, true);
        }
        RaiseEvent(BattleRoyalePreCreateEvent{
            .boxIndex = coming.gameEntityIndex, .time = coming.time, .place = coming.position});
    }

    static void TriggerCowHatPreCreate(const PreCreateActorComponent& coming) {
        RaiseEvent(CowHatPreCreateEvent{.time = coming.time, .place = coming.position});
    }
};

REGISTER_ENTITY_COMPONENT(PreCreateActorComponent)
REGISTER_NOTIFY_EVENT(PreCreateActorNotifyEvent)
REGISTER_SYSTEM(PreCreateActorSystem)

}  // namespace Quillory
