#include "ui/hud/phrases/EmojiController.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "engine/base/Debug.h"
#include "engine/scene/ComponentClass.h"
#include "net/Requests.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"
#include "ui/hud/buttons/Controls.h"
#include "ui/hud/common/HudUtil.h"

namespace Quillory {

void BattleEmojiItemView::InitView(int32_t emojiId) {
    EmojiId = emojiId;
    if (const auto* row = Tables().GetFaceInfosDataByID(emojiId))
        faceObj = PooledUIObject(row->AssetPath, Trans_EmojiRoot.Get());
}

void BattleEmojiItemView::DestroyView() {
    EmojiId = 0;
    faceObj = {};
}

void BattleEmojiItemView::onClickSendEmoji() {
    auto request = ProtoFactory::Get<PbProtocol::C2BattleUseEmojiReq>();
    request->emojiId = EmojiId;
    ChatMenu::CloseAllWithCooldown();
    const GameEntity* player = LocalPlayer();
    if (!player) return;
    request->playerIndex = static_cast<int64_t>(player->Index());
    Send(std::move(request));
}

void EmojiController::SetUp() {
    const IngameBaseView& view = *m_View;
    mMenu = {view.Gobj_EmojiMenu, view.Btn_EmojiClosePanel, view.Img_EmojiOpenImage, view.Img_EmojiBtnMask,
             static_cast<float>(HudUtil::ConfigInt("battleemoji_cd_time", 3))};
    CreateEmojiItem();
}

void EmojiController::CreateEmojiItem() {
    if (!LocalPlayer()) return Debug::LogError("LocalPlayer is null!!!!!!");
    const auto* actor = GetPlayerComponent<ActorDataComponent>();
    if (!actor) return;
    for (const int32_t id : actor->faceIdList) {
        PooledView<BattleEmojiItemView> cell(emojiUIPath, m_View->Trans_EmojiItemRoot.Get());
        if (!cell) continue;
        cell->InitView(id);
        emojiItemViews.push_back(std::move(cell));
    }
}

void EmojiController::Attach() {
    mWidgets.OnClick(m_View->Btn_EmojiBtn, Bind<&EmojiController::_onClickEmoji>(this));
    mWidgets.OnDown(m_View->Btn_EmojiClosePanel, Bind<&EmojiController::_closeEmojiMenu>(this));
    mWidgets.OnClick(m_View->Btn_AutoBattle, Bind<&EmojiController::_onClickAutoBattle>(this));
    mEvents.Listen(Quillory_ECS_UI_ClosePhraseMenu, Bind<&EmojiController::OnCloseMenus>(this));
}

void EmojiController::_onClickAutoBattle() {
    HudUtil::CloseMenus();
    SetAutoBattle(!IsAutoBattle());
}

void EmojiController::OnDestroy() {
    for (const auto& cell : emojiItemViews) {
        if (cell) cell->DestroyView();
    }
    emojiItemViews.clear();
    ChatMenu::ClearFlags();
    UIController::OnDestroy();
}

REGISTER_COMPONENT(BattleEmojiItemView)

}  // namespace Quillory
