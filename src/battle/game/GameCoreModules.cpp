#include "battle/game/GameCoreModules.h"

#include "battle/game/NotifyEvents.h"
#include "engine/base/Error.h"
#include "net/NetManager.h"

namespace Quillory {

#define EVENT_KIND(Class, MessageId, MessageClass) {#Class, &FactoryOf<INotifyEvent, Class>},

ActionInfoModule::ActionInfoModule() : NotifyModule({ACTION_INFO_EVENTS(EVENT_KIND)}) {}
CharactorModule::CharactorModule() : NotifyModule({CHARACTOR_EVENTS(EVENT_KIND)}) {}
SceneInfoModule::SceneInfoModule() : NotifyModule({SCENE_INFO_EVENTS(EVENT_KIND)}) {}

#undef EVENT_KIND

NotifyModule::NotifyModule(std::vector<EventKind> events) : mEvents(std::move(events)) {
    for (const EventKind& event : mEvents) {
        if (!*event.make) throw Error(std::string("The battle's messages list ") + event.name + ", which has no class");
    }
}

bool NotifyModule::Init() {
    UnRegistNetEvent();
    for (const EventKind& event : mEvents) RegistNotifyEvent((*event.make)());
    RegistNetEvent();
    return true;
}

void NetNotifyHandle::RegistNetEvent() {
    auto& network = NetManager::Instance();
    for (const auto& event : mNotifyEvents) {
        network.RegisterMsg(event->MsgID(), MsgCallBack::Bind<&INotifyEvent::MsgHandle>(event), event->MsgType());
    }
}

void NetNotifyHandle::UnRegistNetEvent() {
    auto& network = NetManager::Instance();
    for (const auto& event : mNotifyEvents) network.UnRegisterMsg(event->MsgID());
    mNotifyEvents.clear();
}

}  // namespace Quillory
