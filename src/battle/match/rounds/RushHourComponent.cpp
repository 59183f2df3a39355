#include "battle/match/rounds/RushHourComponent.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/NotifyEvents.h"
#include "battle/UtilState.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/events/RoundEvents.h"
#include "battle/match/AnnouncingSystem.h"
#include "battle/match/MatchTips.h"
#include "battle/match/SceneInfoComponent.h"
#include "core/events/RaiseEvent.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

void RushHourComponent::SetData(int32_t priorityCamp, bool startCoolDown, int64_t startTime) {
    mCamp = priorityCamp;
    mIsStart = startCoolDown;
    mStartTime = startTime;
    SetIsNew(true);
}

class SceneRushHourEvent final : public NotifyEvent<SceneRushHourEvent> {
    void Handle(const Message* message) override {
        if (message)
            GetSceneComponent<RushHourComponent>()->SetData(message->priorityCamp, message->startCoolDown,
                                                            message->startTime);
    }
};

class RushHourSystem final : public AnnouncingSystem<RushHourComponent> {
public:
    RushHourSystem() : AnnouncingSystem(Matcher::AllOf<DamageReceiveComponent>()) {}

private:
    void Announce(RushHourComponent& rush) override {
        RaiseEvent(
            RushHourEvent{.isCounting = rush.GetIsStart(), .camp = rush.GetCamp(), .startTime = rush.GetStartTime()});
        if (SharedWithScripts().isSceneInitOver && GameModelId() == PbProtocol::EGameModeType_DropEntity)
            ShowTips(rush);
    }

    static void ShowTips(const RushHourComponent& rush) {
        const SceneInfoComponent& scene = *GetSceneComponent<SceneInfoComponent>();
        const GameEntity* player = LocalPlayer();
        const auto* actor = player ? player->actorDataComponent() : nullptr;
        if (!actor) return;
        const bool isLeading = actor->Camp == rush.GetCamp();
        const int32_t score = actor->score;
        if (rush.GetIsStart())
            RaiseEvent(DropRushTimeEvent{.seconds = scene.rushtime,
                                         .text = IngameText(isLeading ? "milestone_fish_2" : "milestone_fish_1")});
        else RaiseEvent(DropRushTimeEvent());
        if (!scene.openGuideTips) return;
        if (rush.GetIsStart()) ShowGuideTip(isLeading ? "tutorial_fish_5" : "tutorial_fish_6");
        else ShowGuideTip(score == 0 ? "tutorial_fish_2" : score == 1 ? "tutorial_fish_3" : "tutorial_fish_4");
    }
};

REGISTER_ENTITY_COMPONENT(RushHourComponent)
REGISTER_NOTIFY_EVENT(SceneRushHourEvent)
REGISTER_SYSTEM(RushHourSystem)

}  // namespace Quillory
