#include "ui/pve/parts/PartsWindow_2.h"

#include "battle/TimeManager.h"
#include "ui/pve/PVEUtil.h"

namespace Quillory {

void PartsWindow_2::SetUp(const ScriptValues&) {
    _selectPartsController = &AddController<SelectPartsController_2>();
    mPersistentWidgets.OnClick(m_View->confirmBtn, Bind<&PartsWindow_2::OnConfirmBtnClick>(this));
}

void PartsWindow_2::Attach(const ScriptValues&) {
    RefreshUI(/*isLevelUp=*/true);
    for (const EventDefine event : {Quillory_ECS_UI_PartsOnGet, Quillory_ECS_UI_PartsOnSelect,
                                    Quillory_ECS_UI_PVE2LuckyWheelFinish, Quillory_ECS_GamePlay_BossCutSceneOver})
        mPersistentEvents.Listen(event, Bind<&PartsWindow_2::_eventHandler>(this));
}

void PartsWindow_2::Tick(float) {
    // Only pause while there are cards. Otherwise, nothing could end the pause.
    if (_selectPartsController->IsShowParts || _selectPartsController->IsShowLuckyWheel) TimeManager::KeepPaused(false);
}

void PartsWindow_2::RefreshUI(bool isLevelUp) {
    if (isLevelUp) _selectPartsController->ShowSelectParts();
    else _selectPartsController->ShowLuckyWheelParts();
}

// Shows new cards and pauses the battle, or closes the cards when the player has chosen one.
void PartsWindow_2::_eventHandler(const Event& event) {
    SelectPartsController_2& cards = *_selectPartsController;
    switch (event.evtName) {
        case Quillory_ECS_UI_PartsOnGet: RefreshUI(/*isLevelUp=*/true); break;
        case Quillory_ECS_UI_PVE2LuckyWheelFinish: RefreshUI(/*isLevelUp=*/false); break;
        case Quillory_ECS_UI_PartsOnSelect:
            // The server has confirmed the choice.
            if (cards.IsShowLuckyWheel) cards.CloseLuckyWheelParts();
            if (cards.IsShowParts) cards.CloseSelectParts();
            return;
        // A boss's entrance has resumed the battle. Pause it again below.
        case Quillory_ECS_GamePlay_BossCutSceneOver: break;
    }
    // Pause the battle while the player looks at the cards. Without cards, nothing would resume it.
    if (cards.IsShowParts || cards.IsShowLuckyWheel) TimeManager::PauseFightGameClient(true);
}

void PartsWindow_2::OnConfirmBtnClick() {
    if (!_selectPartsController->IsShowLuckyWheel) return;
    // Check `LuckyWheelList` again: the server may have sent an empty list since the cards appeared.
    if (const PartsInfoComponent* model = PVEUtil::Parts(); model && !model->LuckyWheelList.empty())
        PVEUtil::SendChoice(PbProtocol::EPVESkillChooseType_LuckyWheel, model->LuckyWheelList.front().timeStamp, 0);
    _selectPartsController->CloseLuckyWheelParts();
}

REGISTER_WINDOW(PartsWindow_2)

}  // namespace Quillory
