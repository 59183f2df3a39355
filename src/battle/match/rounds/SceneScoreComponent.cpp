#include "battle/match/rounds/SceneScoreComponent.h"

#include "battle/BattleWorld.h"
#include "battle/NotifyEvents.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/events/ScoreEvents.h"
#include "battle/match/AnnouncingSystem.h"
#include "core/events/RaiseEvent.h"

namespace Quillory {

void SceneScoreComponent::SetData(const PbProtocol::CampScoreInfo& campScoreInfo) {
    mCampScoreInfos.Set(campScoreInfo.camp, campScoreInfo.scoreValue);
    SetIsNew(true);
}

PbProtocol::CampScoreInfo SceneScoreComponent::GetFirstScoreInfo() const {
    PbProtocol::CampScoreInfo first{.scoreValue = -1};
    for (const auto [camp, score] : mCampScoreInfos) {
        if (score > first.scoreValue) first = {.camp = camp, .scoreValue = score};
    }
    return first;
}

int32_t SceneScoreComponent::GetRankNumByCamp(int32_t camp) const {
    if (!mCampScoreInfos.Contains(camp)) return 0;
    const int32_t ownScore = mCampScoreInfos.Of(camp);
    int32_t rank = 1;
    for (const auto [other, score] : mCampScoreInfos) rank += score > ownScore || (score == ownScore && other < camp);
    return rank;
}

class SceneScoreNotifyEvent final : public NotifyEvent<SceneScoreNotifyEvent> {
    void Handle(const Message* message) override {
        if (!message) return;
        for (const auto& score : message->campScoreInfos) GetSceneComponent<SceneScoreComponent>()->SetData(score);
    }
};

class PersonScoreNotifyEvent final : public NotifyEvent<PersonScoreNotifyEvent> {
    void Handle(const Message* message) override {
        if (!message) return;
        for (const auto& score : message->personScoreInfos) {
            const GameEntity* entity = FindEntity(score.index);
            auto* actor = entity ? entity->actorDataComponent() : nullptr;
            if (!actor) continue;
            actor->score = score.scoreValue;
            actor->isScoreNew = true;
        }
    }
};

class SceneScoreSystem final : public AnnouncingSystem<SceneScoreComponent> {
    void Announce(SceneScoreComponent& scores) override {
        for (const auto entry : CampValues(scores.GetScore()))
            RaiseEvent(GameScoreChangeEvent{.camp = entry.camp, .score = entry.value});
        RaiseEvent(Quillory_ECS_UI_PersonScoreInfo);
    }
};

REGISTER_ENTITY_COMPONENT(SceneScoreComponent)
REGISTER_NOTIFY_EVENT(SceneScoreNotifyEvent)
REGISTER_NOTIFY_EVENT(PersonScoreNotifyEvent)
REGISTER_SYSTEM(SceneScoreSystem)

}  // namespace Quillory
