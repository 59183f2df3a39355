#include "battle/match/rounds/MvpDataComponent.h"

#include "battle/BattleWorld.h"
#include "battle/NotifyEvents.h"
#include "battle/events/ScoreEvents.h"
#include "battle/match/AnnouncingSystem.h"
#include "core/events/RaiseEvent.h"

namespace Quillory {

void MvpDataComponent::AddMvpsData(const PbProtocol::MVPsData& mvpsData) {
    mMvpDictionary.Set(mvpsData.camp, mvpsData.index);
    SetIsNew(true);
}

class MvpsDataNotifyEvent final : public NotifyEvent<MvpsDataNotifyEvent> {
    void Handle(const Message* message) override {
        if (!message) return;
        for (const auto& mvp : message->mvpsDatas) GetSceneComponent<MvpDataComponent>()->AddMvpsData(mvp);
    }
};

class MvpDataSystem final : public AnnouncingSystem<MvpDataComponent> {
    void Announce(MvpDataComponent& mvps) override {
        for (const auto entry : CampValues(mvps.GetMvpDic()))
            RaiseEvent(MvpChangeEvent{.camp = entry.camp, .actorIndex = entry.value});
    }
};

REGISTER_ENTITY_COMPONENT(MvpDataComponent)
REGISTER_NOTIFY_EVENT(MvpsDataNotifyEvent)
REGISTER_SYSTEM(MvpDataSystem)

}  // namespace Quillory
