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

namespace {

// Keys of the texts for the fishing mode. While a team has enough fish, a countdown runs.
constexpr const char *kHoldOn = "milestone_fish_2", *kStopEnemy = "milestone_fish_1";
constexpr const char *kStayAlive = "tutorial_fish_5", *kAttackEnemy = "tutorial_fish_6";
constexpr const char *kCollectFish = "tutorial_fish_2", *kDontFall = "tutorial_fish_3",
                     *kKeepFishSafe = "tutorial_fish_4";

}  // namespace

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

    /// In the fishing mode, tells the HUD about the countdown. New players also get a hint.
    static void ShowTips(const RushHourComponent& rush) {
        const SceneInfoComponent& scene = *GetSceneComponent<SceneInfoComponent>();
        const GameEntity* player = LocalPlayer();
        const auto* actor = player ? player->actorDataComponent() : nullptr;
        if (!actor) return;

        if (rush.GetIsStart()) {
            const bool isLeading = actor->Camp == rush.GetCamp();
            RaiseEvent(
                DropRushTimeEvent{.seconds = scene.rushtime, .text = IngameText(isLeading ? kHoldOn : kStopEnemy)});
            if (scene.openGuideTips) ShowGuideTip(isLeading ? kStayAlive : kAttackEnemy);
            return;
        }

        // The countdown was cancelled. The hint depends on how many fish the player carries.
        const int32_t fish = actor->score;
        RaiseEvent(DropRushTimeEvent());
        if (!scene.openGuideTips) return;
        if (fish == 0) ShowGuideTip(kCollectFish);
        else if (fish == 1) ShowGuideTip(kDontFall);
        else ShowGuideTip(kKeepFishSafe);
    }
};

REGISTER_ENTITY_COMPONENT(RushHourComponent)
REGISTER_NOTIFY_EVENT(SceneRushHourEvent)
REGISTER_SYSTEM(RushHourSystem)

}  // namespace Quillory
