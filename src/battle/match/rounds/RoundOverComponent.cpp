#include "battle/match/rounds/RoundOverComponent.h"

#include "battle/BattleWorld.h"
#include "battle/NotifyEvents.h"

namespace Quillory {

void RoundOverComponent::SetData(int32_t curRoundIndex, int32_t footballIndex) {
    mCurRoundIndex = curRoundIndex;
    mFootballIndex = footballIndex;
    SetIsNew(true);
}

class RoundOverNotify final : public NotifyEvent<RoundOverNotify> {
    void Handle(const Message* message) override {
        if (message) GetSceneComponent<RoundOverComponent>()->SetData(message->curRoundIndex, message->footBallIndex);
    }
};

REGISTER_ENTITY_COMPONENT(RoundOverComponent)
REGISTER_NOTIFY_EVENT(RoundOverNotify)

}  // namespace Quillory
