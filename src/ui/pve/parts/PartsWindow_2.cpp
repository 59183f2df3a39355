#include "ui/pve/parts/PartsWindow_2.h"

#include "battle/TimeManager.h"

namespace Quillory {

void PartsWindow_2::OnCreateView(const ScriptValues&) {
    _partsView = &PVEUtil::CreateViewOf<PartsView_2>(*this);
    _selectPartsController.CreateView(*_partsView);
    mWidgets.OnClick(_partsView->confirmBtn, Bind<&PartsWindow_2::OnConfirmBtnClick>(this));
}

void PartsWindow_2::OnShow(const ScriptValues&) {
    if (!_partsView) return;
    UnscheduleUpdate();
    ScheduleUpdate();
    _selectPartsController.OnShow();
    RefreshUI(true);
    for (const EventDefine event : {Quillory_ECS_UI_PartsOnGet, Quillory_ECS_UI_PartsOnSelect,
                                    Quillory_ECS_UI_PVE2LuckyWheelFinish, Quillory_ECS_GamePlay_BossCutSceneOver})
        mEvents.Listen(event, Bind<&PartsWindow_2::_eventHandler>(this));
}

void PartsWindow_2::Update(float) {
    // Without cards nothing could end the pause.
    if (_selectPartsController.IsShowParts || _selectPartsController.IsShowLuckyWheel) TimeManager::KeepPaused(false);
}

void PartsWindow_2::OnHide() {
    UnscheduleUpdate();
    _selectPartsController.OnHide();
}

void PartsWindow_2::OnCloseView() {
    mWidgets.Clear();
    _selectPartsController.OnDestroy();
}

void PartsWindow_2::RefreshUI(bool isLevelUp) {
    if (isLevelUp) _selectPartsController.ShowSelectParts();
    else _selectPartsController.ShowLuckyWheelParts();
}

void PartsWindow_2::_eventHandler(const Event& event) {
    SelectPartsController_2& cards = _selectPartsController;
    if (event.evtName == Quillory_ECS_UI_PartsOnSelect) {
        if (cards.IsShowLuckyWheel) cards.CloseLuckyWheelParts();
        if (cards.IsShowParts) cards.CloseSelectParts();
        return;
    }
    if (event.evtName != Quillory_ECS_GamePlay_BossCutSceneOver) RefreshUI(event.evtName == Quillory_ECS_UI_PartsOnGet);
    // Without cards nothing could end the pause.
    if (cards.IsShowParts || cards.IsShowLuckyWheel) TimeManager::PauseFightGameClient(true);
}

void PartsWindow_2::OnConfirmBtnClick() {
    if (!_selectPartsController.IsShowLuckyWheel) return;
    // An empty grant may have taken the place of the one on the cards.
    if (const PartsInfoComponent* model = PVEUtil::Parts(); model && !model->LuckyWheelList.empty())
        PVEUtil::SendChoice(PbProtocol::EPVESkillChooseType_LuckyWheel, model->LuckyWheelList.front().timeStamp, 0);
    _selectPartsController.CloseLuckyWheelParts();
}

REGISTER_WINDOW(PartsWindow_2)

}  // namespace Quillory
