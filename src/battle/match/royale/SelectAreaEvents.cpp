#include "battle/NotifyEvents.h"
#include "battle/events/MapEvents.h"
#include "battle/match/MatchTips.h"
#include "battle/match/ServerTimes.h"
#include "core/events/RaiseEvent.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

/// Raises events when players choose landing areas, and when the end time of the selection changes.
class SceneSelectAreaNotifyEvent final : public NotifyEvent<SceneSelectAreaNotifyEvent> {
    /// Called several times while the players of a battle royale choose their landing areas.
    void Handle(const Message* message) override {
        if (!message) return;
        // The first message starts the selection. When this event is raised, the scripts open the window for it.
        if (isFirst) {
            isFirst = false;
            RaiseEvent(Quillory_ECS_UI_FightGameInitOver);
        }

        const bool hasNewEndTime = message->endTime != 0 && message->endTime != endTime;
        if (hasNewEndTime) {
            endTime = message->endTime;
            // In the other status, `ESceneStatus_SelectAreaLock`, players can no longer change their choice.
            const bool isOpen = message->sceneStatus == PbProtocol::ESceneStatus_SelectArea;
            RaiseEvent(isOpen ? Quillory_ECS_UI_SelectAreaEndTimeInfo : Quillory_ECS_UI_SelectAreaLockTimeInfo,
                       [&](EvtParam& param) { param.lParam = BoundedTime(endTime); });
        }

        for (const PbProtocol::SelectInfo& choice : message->selectInfos) {
            RaiseEvent(SelectorInfoChangeEvent{
                .playerIndex = choice.index, .followedIndex = choice.followIndex, .area = choice.selectIndex});
        }
    }

    /// The last end time that was announced.
    int64_t endTime = 0;
    bool isFirst = true;
};

class SelectAreaRes final : public NotifyEvent<SelectAreaRes> {
    void Handle(const Message* message) override {
        if (message) ShowErrorTip(message->result);
    }
};

/// Deliberately not registered, so that the message is passed to the scripts.
class CancelAreaResNotify final : public NotifyEvent<CancelAreaResNotify> {
    void Handle(const Message*) override {}
};

REGISTER_NOTIFY_EVENT(SceneSelectAreaNotifyEvent)
REGISTER_NOTIFY_EVENT(SelectAreaRes)

}  // namespace Quillory
