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
    mPersistentWidgets.OnClick(m_View->closeSeletWindow, Bind<&ChangeWeaponController::_openScrollView>(this));
    mPersistentEvents.Listen(Quillory_ECS_UI_WeaponChange, Bind<&ChangeWeaponController::_onEventHandler>(this));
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

/// Called by the table when it needs a row of the grid. `isNew` is false if the row object has already been used for
/// another row.
void ChangeWeaponController::_getCellForRowFunc(Transform& row, int rowIndex, bool isNew) {
    for (size_t column = 0; column < std::min<size_t>(PER_ROW_COL_COUNT, row.ChildCount()); ++column) {
        SceneObject& cell = row.Children()[column]->Object();
        // Hidden cells need a listener, too: the table may reuse this row object later and show them.
        auto* button = cell.GetComponent<Button>();
        if (isNew && button) {
            const auto onTap = [this, tapped = Ref(&cell)] { _onCliclGrid(*tapped); };
            button->onClick.AddListener({this, onTap});
        }

        const size_t index = rowIndex * PER_ROW_COL_COUNT + column;
        const bool isUsed = index < m_Model->WeaponType.size();
        HudUtil::ShowByMoving(&cell, isUsed);
        if (isUsed) _getCellForRowFuncInternal(cell, m_Model->WeaponType[index]);
    }
}

/// Shows a weapon in a cell of the grid.
void ChangeWeaponController::_getCellForRowFuncInternal(SceneObject& cell, int32_t weaponId) const {
    using HudUtil::Find;
    const auto* weapon = Tables().GetWeaponInfosDataByID(weaponId);
    if (!weapon) return;
    HudText::Find(&cell, "WeaponType/WeaponType_Name").SetText(HudUtil::Localize(weapon->name, "Weapon"));
    // When the player taps the cell, `_onCliclGrid` reads the weapon's ID from its name.
    cell.SetName(std::to_string(weaponId));

    // A weapon without a skin can't be chosen, so its cell only shows the name.
    const auto skinId = SkinOf(weaponId);
    if (!skinId) return;
    if (const auto* skin = Tables().GetWeaponSkinDataByID(*skinId)) {
        HudUtil::ShowWeapon(*skin, Find<Image>(&cell, "WeaponType/WeaponType_Icon/left"),
                            Find<Image>(&cell, "WeaponType/WeaponType_Icon/right"), /*nativeSize=*/false);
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

/// Called when the player taps a cell of the grid. Asks the server for the cell's weapon, unless the player already has
/// it.
void ChangeWeaponController::_onCliclGrid(const SceneObject& cell) const {
    // `_getCellForRowFuncInternal` has named the cell after the weapon's ID.
    const auto weaponId = ParseInteger<int32_t>(cell.Name());
    if (!weaponId || *weaponId == curWeaponId) return;

    // The server expects a skin instead of a weapon.
    const auto skinId = SkinOf(*weaponId);
    const GameEntity* player = LocalPlayer();
    if (!skinId || !player) return;
    Send(PbProtocol::C2BattleActorChangeWeaponReq{.weaponSkinId = *skinId,
                                                  .actorIndex = static_cast<int32_t>(player->Index())},
         PbProtocol::MSGID_C2BATTLE_CHANGE_WEAPON_REQ);
}

/// Called when the server has changed the player's weapon, and when it offers a choice of weapons.
void ChangeWeaponController::_onEventHandler(const WeaponChangeEvent& event) {
    // The next call of `showScrollView` announces the new weapon. It also does so after a mere offer; this is intended.
    successChnge = true;

    // An offer contains no skin, because the player hasn't chosen a weapon yet.
    const auto* skin = Tables().GetWeaponSkinDataByID(event.weaponSkinId);
    if (!skin) return;
    curWeaponId = skin->weaponDataId;
    if (m_View && m_View->commonTableViewController) m_View->commonTableViewController->Refresh();
}

/// Called when the player presses the button next to the grid. Opens the grid, or closes it if it is open.
void ChangeWeaponController::_openScrollView() {
    // Despite its name, this only shows a message, and only if the grid is about to be closed.
    showScrollView();
    isOpen = !isOpen;
    if (!m_View) return;
    if (isOpen) HudUtil::PlayOpenAnimation(m_View->animWeapon);
    else HudUtil::PlayCloseAnimation(m_View->animWeapon);
}

void ChangeWeaponController::showScrollView() {
    constexpr int32_t kNewWeaponAfterRespawn = 109;
    auto* windows = Manager::Get<UIManager>();
    if (!windows || !isOpen || !successChnge) return;
    successChnge = false;
    // Hide the window first, in case it is still showing another message.
    windows->HideWindow("ErrorTip", /*auto_animation=*/false);
    windows->ShowWindow("ErrorTip", /*auto_animation=*/true, {kNewWeaponAfterRespawn});
}

}  // namespace Quillory
