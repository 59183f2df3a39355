#include "battle/game/GameCoreModules.h"

#include "battle/game/NotifyEvents.h"
#include "engine/base/Debug.h"
#include "net/NetManager.h"

namespace Quillory {

#define EVENT_MAKER(Class, MessageId, MessageClass) &FactoryOf<INotifyEvent, Class>,

ActionInfoModule::ActionInfoModule() : NotifyModule("ActionInfoModule", {ACTION_INFO_EVENTS(EVENT_MAKER)}) {}
CharactorModule::CharactorModule() : NotifyModule("CharactorModule", {CHARACTOR_EVENTS(EVENT_MAKER)}) {}
SceneInfoModule::SceneInfoModule() : NotifyModule("SceneInfoModule", {SCENE_INFO_EVENTS(EVENT_MAKER)}) {}

#undef EVENT_MAKER

NotifyModule::NotifyModule(const char* name, std::vector<const Factory<INotifyEvent>*> events)
    : mEvents(std::move(events)) {
    const auto missing = std::ranges::count_if(mEvents, [](const Factory<INotifyEvent>* make) { return !*make; });
    if (missing > 0) {
        Debug::Log("{0}: {1} of {2} message handlers are not built yet", name, missing, mEvents.size());
    }
}

bool NotifyModule::Init() {
    UnRegistNetEvent();
    for (const Factory<INotifyEvent>* make : mEvents) {
        if (*make) RegistNotifyEvent((*make)());
    }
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
