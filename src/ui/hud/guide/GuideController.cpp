#include "ui/hud/guide/GuideController.h"

#include "battle/BattleServices.h"
#include "core/events/RaiseEvent.h"
#include "core/lua/LuaManager.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "net/NetFunctions.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"
#include "ui/hud/guide/GuideEvents.h"

namespace Quillory {

GuideController::GuideController() {
    for (const PbProtocol::GuideInfoData* row : Tables().GetGuideInfosByType(INGAMEGUIDETYPE)) {
        std::unique_ptr<GuideListen> listen = GuideListenFactory::CreateGuideListen(*row);
        if (!listen) continue;
        mTriggers.Listen(listen->MoudleEvent(), Bind<&GuideController::_onEventHandler>(this));
        guideItems.push_back({row->tblId, std::move(listen)});
    }
}

void GuideController::OnDestroy() {
    mTriggers.Clear();
    guideItems.clear();
    UIController::OnDestroy();
}

// An event starts at most one step: the first step in the table whose condition is met. The others keep waiting.
void GuideController::_onEventHandler(const Event& event) {
    const auto fired = std::ranges::find_if(guideItems, [&](const GuideItem& item) {
        return item.guideListen->MoudleEvent() == event.evtName && item.guideListen->OnEventTrigger(ParamOf(event));
    });
    if (fired == guideItems.end()) return;
    // Remove the step before it starts: a listener may request the same step again.
    const int32_t step = fired->step;
    guideItems.erase(fired);
    OnGuideTrigger(step);
}

void GuideController::OnGuideTrigger(int32_t step) {
    if (step == curActive) return Debug::LogError("guide == curActive");
    const int32_t previousStep = std::exchange(curActive, step);
    if (previousStep != kNoStep) SaveGuidePass(previousStep);
    RaiseEvent(SwitchIngameGuideStepEvent{.previousStep = previousStep, .newStep = step});
}

void RequestGuideStep(int32_t step) {
    RaiseEvent(Quillory_ECS_UI_TrrigerGuideStep, [&](EvtParam& param) { param.iParam = step; });
}

void SaveGuidePass(int32_t step, bool skipped) {
    if (auto* lua = Manager::Get<LuaManager>()) lua->CallFunction("GuideManager.SavePass", step, skipped);
}

void LeaveGuide(bool skipped) {
    TurnServer(false);
    Runtime::State<BattleServices>().backToLobby();
    SaveGuidePass(1, skipped);
}

}  // namespace Quillory
