/*
 * Drives two panels: a prompt for the item being picked up, whose mask fills over time, and the
 * player's weapon with a row of level dots. A pick event stores the item's row ID and the start
 * time, and Tick works out the fill from these until a stop event sets the ID back to 0. The
 * weapon panel is drawn once from the player's weapon component on attach, then again from each
 * overlay event. The two panels share no state, so either can change without the other.
 */
#include "ui/pve/parts/PickUpTips.h"

#include "battle/BattleWorld.h"
#include "battle/GameValues.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/events/PickUpEvents.h"
#include "battle/events/WeaponEvents.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"
#include "ui/framework/helpers/ImageHelpers.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Playback.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

void PickUpTips::Attach() {
    if (m_View->weaponGetCanvasGroup) m_View->weaponGetCanvasGroup->SetAlpha(0);
    HudUtil::Show(m_View->weaponInfoNode, false);
    // The weapon panel starts out visible only if the player holds something other than the first
    // weapon. Without a weapon component it stays hidden, as set just above.
    if (const auto* weapon = GetPlayerComponent<InitialWeaponComponent>())
        refreshWeaponInfo(weapon->GetSkinId() != firstWeaponSkinID, weapon->GetSkinId(), weapon->overLay);
    mPersistentEvents.Listen(Quillory_ECS_UI_PartsOnPick, Bind<&PickUpTips::_onPickUpItem>(this));
    mPersistentEvents.Listen(Quillory_ECS_UI_OverLayRefresh, Bind<&PickUpTips::_onOverLayChange>(this));
}

void PickUpTips::OnHide() {
    if (m_View) HudUtil::Show(m_View->weaponInfoNode, false);
}

void PickUpTips::Tick() {
    // While nothing is being picked up, the mask keeps its last fill.
    if (pickUpTbId == 0) return;
    const double passed = Time::RealtimeSinceStartup() - showWeaponTipsTime;
    // With a duration of 5 seconds, the mask is at 2 / 5 = 0.4 after 2 seconds. A duration of 0
    // counts as complete at once, which also avoids a division by zero.
    HudUtil::Fill(m_View->pickUpMaskImg, pickUpTime > 0 ? HudUtil::Ratio(passed, pickUpTime) : 1);
}

// Called when the player starts picking up an item, and when the player stops doing so.
void PickUpTips::_onPickUpItem(const Event& event) {
    if (!event.evtParam) return;
    const auto record = ReadEvent<PartsOnPickEvent>(event);
    const auto& animation = m_View->pickUpAnimation;
    if (!record.isPicking) {
        // Must be read before the ID is cleared. A stop event that arrives when no pick-up is
        // running then doesn't play the closing animation.
        const bool wasPicking = pickUpTbId != 0;
        pickUpTbId = 0;
        if (wasPicking) HudUtil::PlayCloseAnimation(animation);
        return;
    }

    const GameEntity* item = FindEntity(record.itemIndex);
    const auto* actor = item ? item->GetComponent<ActorDataComponent>() : nullptr;
    // Nothing has been changed yet at this point, so an event for an unknown item leaves the
    // current prompt as it was.
    if (!actor) return;
    // Set before SetPickUpInfo, which looks up both table rows by this ID.
    pickUpTbId = actor->actorTblId;
    showWeaponTipsTime = Time::RealtimeSinceStartup();
    HudUtil::PlayOpenAnimation(animation);
    SetPickUpInfo();
}

void PickUpTips::SetPickUpInfo() {
    // Each item has a row with the same ID in both tables.
    const auto* item = Tables().GetPickUpItemInfosDataByID(pickUpTbId);
    const auto* actor = Tables().GetActorInfosDataByID(pickUpTbId);
    // If either row is missing, the texts, the icons and `pickUpTime` keep their previous values.
    if (!item || !actor) return;
    const PartsView& view = *m_View;
    pickUpTime = item->pick_time;
    // Several weapons are shown as a box.
    const auto* drops = item->sceneitem_drop_ids.Get();
    // Exactly one drop of the weapon type is drawn as that weapon. Two drops, or none, lead to the
    // box.
    const bool isWeapon = item->sceneitem_drop_type == weaponDropType && drops && drops->values.size() == 1;
    if (isWeapon) {
        const int32_t weaponSkinId = drops->values[0].k;
        DrawWeaponDrop(weaponSkinId);
    } else {
        DrawBox(actor->icon_filename);
    }
    HudUtil::Show(view.weaponIconNode, isWeapon);
    HudUtil::Show(view.boxIconNode, !isWeapon);
    HudUtil::WriteLocalized(view.getweaponText, actor->name, isWeapon ? "Weapon" : "Item");

    // In the table, the levels of weapons start at 0. Other items show their quality instead, which starts at 1.
    const int32_t level = isWeapon ? item->sceneitem_Level + 1 : item->sceneitem_quality;
    const std::string levelPrefix = HudUtil::Localize("union_homepage_text_3", "Common");  // Such as "Lv."
    // A weapon stored with level 2 is shown as 3 after the prefix, whereas another item of quality
    // 2 is shown as 2.
    HudUtil::WriteFormat(view.weaponLevelText, "{0}{1}", levelPrefix, level);
    // The quality also selects the look of the panel, whose states start at 0.
    HudUtil::SetState(view.tagStateOperation, item->sceneitem_quality - 1);
}

void PickUpTips::DrawWeaponDrop(int32_t skinId) {
    const auto* skin = Tables().GetWeaponSkinDataByID(skinId);
    // Returning here leaves the images of the previous weapon in place.
    if (!skin || skin->small_icon_filename.empty()) return;
    SetWeaponImage(skin->icon_filename, m_View->weaponLeftIcon.Get(), m_View->weaponLeftIconShadow.Get(), true);
    SetWeaponImage(skin->icon_filename_right, m_View->weaponRightIcon.Get(), m_View->weaponRightIconShadow.Get(), true);
}

void PickUpTips::DrawBox(const std::string& icon) {
    SetImageNativeSize(m_View->boxIcon.Get(), icon, /*fScale=*/1);
    SetImageNativeSize(m_View->boxIconShadow.Get(), icon, /*fScale=*/1);
}

void PickUpTips::_onOverLayChange(const OverLayRefreshEvent& record) {
    refreshWeaponInfo(record.isShown, record.weaponSkinId, record.overLay);
}

// If `visible` is false, no row is looked up, so the method returns right after hiding the panel
// and the old icon and dots stay untouched.
void PickUpTips::refreshWeaponInfo(bool visible, int32_t skinId, int32_t overLay) {
    HudUtil::Show(m_View->weaponInfoNode, visible);
    const auto* skin = visible ? Tables().GetWeaponSkinDataByID(skinId) : nullptr;
    // Two steps are needed: the skin's row leads to the weapon's row, which holds the icon.
    const auto* weapon = skin ? Tables().GetWeaponInfosDataByID(skin->weaponDataId) : nullptr;
    if (!weapon) return;
    SetImage(m_View->weaponImg.Get(), weapon->small_icon_filename);
    const auto& dots = m_View->weaponOverLayOptList;
    // `overLay` is the weapon's level, which starts at 0. Each level has a dot.
    for (int32_t i = 0; i < std::ssize(dots); ++i) {
        // Level 0 lights one dot, and level 2 lights dots 0, 1 and 2. A level beyond the last dot
        // lights them all.
        const bool isLit = i <= overLay;
        HudUtil::SetState(dots[i], isLit);
    }
}

}  // namespace Quillory
