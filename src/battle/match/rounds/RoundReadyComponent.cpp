#include "battle/match/rounds/RoundReadyComponent.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/NotifyEvents.h"
#include "battle/TimeManager.h"
#include "battle/events/RoundEvents.h"
#include "battle/events/TipEvents.h"
#include "battle/match/AnnouncingSystem.h"
#include "battle/match/MatchTips.h"
#include "battle/match/ServerTimes.h"
#include "core/events/RaiseEvent.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

void RoundReadyComponent::SetData(int32_t curRoundIndex, int64_t endTime) {
    mCurRoundIndex = curRoundIndex;
    mEndTime = endTime;
    SetIsNew(true);
}

class RoundReadyStartNotify final : public NotifyEvent<RoundReadyStartNotify> {
    void Handle(const Message* message) override {
        if (message)
            GetSceneComponent<RoundReadyComponent>()->SetData(message->curRoundIndex, BoundedTime(message->endTime));
    }
};

class RoundReadySystem final : public AnnouncingSystem<RoundReadyComponent> {
    /// In the monster mode, starts the HUD's countdown to the next round.
    void Announce(RoundReadyComponent& round) override {
        if (GameModelId() != PbProtocol::EGameModeType_PVE) return;
        RaiseEvent(Quillory_ECS_UI_RoundReadyStartNotify,
                   RoundStartNotifyEvent{.round = round.GetRoundIndex(),
                                         .phase = RoundStartNotifyEvent::Phase::Ready,
                                         .endTime = round.GetEndTime()});
        // `first` lets the text contain the number of the round.
        const int64_t remainingMs = round.GetEndTime() - TimeManager::GetServerTime();
        RaiseEvent(ShowMilestoneTipEvent{.text = IngameText("Ingame_PVE_Time_1"),
                                         .seconds = static_cast<int32_t>(remainingMs / 1000),
                                         .first = round.GetRoundIndex()});
    }
};

REGISTER_ENTITY_COMPONENT(RoundReadyComponent)
REGISTER_NOTIFY_EVENT(RoundReadyStartNotify)
REGISTER_SYSTEM(RoundReadySystem)

}  // namespace Quillory
