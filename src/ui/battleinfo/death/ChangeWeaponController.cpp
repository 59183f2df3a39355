#include "ui/battleinfo/death/ChangeWeaponController.h"

#include "battle/BattleWorld.h"
#include "battle/events/WeaponEvents.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "core/strings/ParseNumber.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/widgets/Button.h"
#include "net/Requests.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/hud/common/HudText.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Icons.h"
#include "ui/hud/common/Playback.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

void ChangeWeaponView::CreateView(SceneObject& root) {
    commonTableViewController = HudUtil::Find<CommonTableViewController>(&root, "DynamicCanvas/weapon");
    closeSeletWindow = HudUtil::Find(&root, "DynamicCanvas/weapon/Exitbtn");
    animWeapon = HudUtil::Find<AnimationOperation>(&root, "AnimationNode_Weapon");
}

void ChangeWeaponView::DestroyView() {
    commonTableViewController = nullptr;
    animWeapon = nullptr;
}

void ChangeWeaponController::SetUp() {
    mPersistentWidgets.OnClick(m_View->closeSeletWindow, PressHandler<&ChangeWeaponController::_openScrollView>(this));
    mPersistentEvents.Listen<&ChangeWeaponController::_onEventHandler>(this);
}

void ChangeWeaponController::Attach() {
    const auto* weapon = GetPlayerComponent<InitialWeaponComponent>();
    if (weapon && weapon->GetWeaponSkinData()) curWeaponId = weapon->GetWeaponSkinData()->weaponDataId;
    const auto& table = m_View->commonTableViewController;
    if (!table) return;
    const int rows = (static_cast<int>(m_Model->WeaponType.size()) + PER_ROW_COL_COUNT - 1) / PER_ROW_COL_COUNT;
    table->Init(HEIGHT, rows, Bind<&ChangeWeaponController::_getCellForRowFunc>(this));
    table->Refresh();
}

void ChangeWeaponController::_getCellForRowFunc(Transform& row, int rowIndex, bool isNew) {
    for (size_t column = 0; column < std::min<size_t>(PER_ROW_COL_COUNT, row.ChildCount()); ++column) {
        SceneObject& cell = row.Children()[column]->Object();
        // Hidden cells need a listener, too: the table may reuse this row object later and show them.
        if (auto* button = isNew ? cell.GetComponent<Button>() : nullptr)
            button->onClick.AddListener({this, [this, tapped = Ref(&cell)] { _onCliclGrid(*tapped); }});
        const size_t index = rowIndex * PER_ROW_COL_COUNT + column;
        HudUtil::ShowByMoving(&cell, index < m_Model->WeaponType.size());
        if (index < m_Model->WeaponType.size()) _getCellForRowFuncInternal(cell, m_Model->WeaponType[index]);
    }
}

void ChangeWeaponController::_getCellForRowFuncInternal(SceneObject& cell, int32_t weaponId) const {
    using HudUtil::Find;
    const auto* weapon = Tables().GetWeaponInfosDataByID(weaponId);
    if (!weapon) return;
    HudText::Find(&cell, "WeaponType/WeaponType_Name").SetText(HudUtil::Localize(weapon->name, "Weapon"));
    cell.SetName(std::to_string(weaponId));
    const auto skinId = SkinOf(weaponId);
    if (!skinId) return;
    if (const auto* skin = Tables().GetWeaponSkinDataByID(*skinId)) {
        HudUtil::ShowWeapon(*skin, Find<Image>(&cell, "WeaponType/WeaponType_Icon/left"),
                            Find<Image>(&cell, "WeaponType/WeaponType_Icon/right"), false);
    }
    HudUtil::ShowChild(&cell, "BG/Equip", weaponId == curWeaponId);
    const auto* rarity = Tables().GetRarityColorDataByID(weapon->rarity);
    if (!rarity) return;
    HudUtil::Tint(Find<Image>(&cell, "BG/Rare_Bg"), rarity->rarity_color);
    HudUtil::Tint(Find<Image>(&cell, "BG/WeaponType_Shadow"), rarity->rarity_color);
    if (const auto owned = m_Model->WeaponLevel.find(weaponId); owned != m_Model->WeaponLevel.end())
        HudText::Find(&cell, "BG/levelBg/level1/level2").SetTextFormat("{0}", owned->second.level);
}

std::optional<int32_t> ChangeWeaponController::SkinOf(int32_t weaponId) const {
    const auto owned = m_Model->WeaponsList.find(weaponId);
    if (owned != m_Model->WeaponsList.end() && !owned->second.empty()) return owned->second.front();
    const auto* weapon = Tables().GetWeaponInfosDataByID(weaponId);
    if (!weapon || ValuesOf(weapon->weaponList).empty()) return std::nullopt;
    return ValuesOf(weapon->weaponList).front();
}

void ChangeWeaponController::_onCliclGrid(const SceneObject& cell) const {
    const auto weaponId = ParseInteger<int32_t>(cell.Name());
    const auto skinId = weaponId && *weaponId != curWeaponId ? SkinOf(*weaponId) : std::nullopt;
    const GameEntity* player = LocalPlayer();
    if (!skinId || !player) return;
    Send(PbProtocol::C2BattleActorChangeWeaponReq{.weaponSkinId = *skinId,
                                                  .actorIndex = static_cast<int32_t>(player->Index())},
         PbProtocol::MSGID_C2BATTLE_CHANGE_WEAPON_REQ);
}

void ChangeWeaponController::_onEventHandler(const WeaponChangeEvent& event) {
    // This event is also raised when the server offers a choice of weapons, without changing the weapon. Set the flag
    // in this case, too.
    successChnge = true;
    const auto* skin = Tables().GetWeaponSkinDataByID(event.weaponSkinId);
    if (!skin) return;
    curWeaponId = skin->weaponDataId;
    if (m_View && m_View->commonTableViewController) m_View->commonTableViewController->Refresh();
}

void ChangeWeaponController::_openScrollView() {
    showScrollView();
    isOpen = !isOpen;
    if (m_View) isOpen ? HudUtil::Open(m_View->animWeapon) : HudUtil::Close(m_View->animWeapon);
}

void ChangeWeaponController::showScrollView() {
    constexpr int32_t kNewWeaponAfterRespawn = 109;
    auto* windows = Manager::Get<UIManager>();
    if (!windows || !isOpen || !std::exchange(successChnge, false)) return;
    windows->HideWindow("ErrorTip", false);
    windows->ShowWindow("ErrorTip", true, {kNewWeaponAfterRespawn});
}

}  // namespace Quillory
