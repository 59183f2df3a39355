#include "battle/match/rounds/SceneRemainComponent.h"

#include "battle/BattleWorld.h"
#include "battle/NotifyEvents.h"
#include "battle/match/AnnouncingSystem.h"
#include "battle/match/SceneInfoComponent.h"
#include "core/events/RaiseEvent.h"

namespace Quillory {

class SceneRemainNumEvent final : public NotifyEvent<SceneRemainNumEvent> {
    /// A null message may mean that the number is 0, or that the message was unreadable. To be safe, keeps the current
    /// number.
    void Handle(const Message* message) override {
        if (message) GetSceneComponent<SceneRemainComponent>()->SetData(message->remainNum);
    }
};

class RemianReviveNumEvent final : public NotifyEvent<RemianReviveNumEvent> {
    /// For this message, a missing body means that no revivals are left.
    void Handle(const Message* message) override {
        GetSceneComponent<SceneInfoComponent>()->remainNum = message ? message->remainNum : 0;
    }
};

class SceneRemainSystem final : public AnnouncingSystem<SceneRemainComponent> {
    void Announce(SceneRemainComponent& remain) override {
        RaiseEvent(Quillory_ECS_UI_SurvivingNum, [&](EvtParam& param) { param.iParam = remain.GetRemainNum(); });
    }
};

REGISTER_ENTITY_COMPONENT(SceneRemainComponent)
REGISTER_NOTIFY_EVENT(SceneRemainNumEvent)
REGISTER_NOTIFY_EVENT(RemianReviveNumEvent)
REGISTER_SYSTEM(SceneRemainSystem)

}  // namespace Quillory
