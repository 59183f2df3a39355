/*
 * Looks up the death window's elements once, by path, and stores them for `CoolDownWindow` to fill
 * and animate. Everything visible is searched below "StaticCanvas", the timelines below
 * "DirectorGroup". The paths must match the prefab's hierarchy.
 */
#include "ui/battleinfo/death/CoolDownView.h"

#include "ui/hud/common/Widgets.h"

namespace Quillory {

void CoolDownView::CreateView(SceneObject& root) {
    using HudUtil::Find;
    SceneObject* canvas = Find(&root, "StaticCanvas");
    SceneObject* directors = Find(&root, "DirectorGroup");
    // Also activates the two groups themselves, in case the prefab has them switched off.
    for (Transform* child : root.GetTransform().Children())
        child->Object().SetActive(&child->Object() == canvas || &child->Object() == directors);

    RankNumParent = Find(canvas, "RankNumParent");
    RankNum = HudText::Find(canvas, "RankNumParent/Rank_Num");
    ExitBtn = Find(canvas, "Exit");
    SurvivingBoard = Find(canvas, "SurvivingBoard");
    SurvivingTitle = HudText::Find(canvas, "SurvivingBoard/SurvivingMask/SurvivingTitle");
    SurvivingNum = HudText::Find(canvas, "SurvivingBoard/SurvivingMask/SurvivingNum");

    WatchRootNode = Find(canvas, "WatchMask");
    // The paths in `FindPlayerCard` are relative to this node, not to the canvas.
    FindPlayerCard(Find(canvas, "WatchMask/LayOut"));

    anim_Step1 = Find<PlayableDirector>(directors, "Step1Death");
    anim_Step2 = Find<PlayableDirector>(directors, "Step2CameraToFriend");
    anim_Step3 = Find<PlayableDirector>(directors, "Step3Reborn");

    // `CoolDownWindow` shows this node only in the monster mode. Its exit button is separate from
    // `ExitBtn`, because the two send different messages.
    PVENode = Find(canvas, "PVENode");
    PVEADBtn = Find(canvas, "PVENode/ADBtn");
    PVEMoneyBtn = Find(canvas, "PVENode/MoneyBtn");
    PVEExitBtn = Find(canvas, "PVENode/ExitBtn");
    PVEReviveNum = HudText::Find(canvas, "PVENode/ReviveNum/ReviveNum");
}

void CoolDownView::FindPlayerCard(const SceneObject* card) {
    using HudUtil::Find;
    tag_WatcherStatus = Find<TagStateOperation>(card, "PlayerInfo");
    WatcherName = HudText::Find(card, "PlayerInfo/WatcherBg/WatcherName");
    WatcherIcon = Find<Image>(card, "PlayerInfo/WatcherBg/WatcherIcon");
    obj_divLine = Find(card, "PlayerInfo/DivLine");
    // The same node is kept twice: as an object to hide when the signature is empty, and as the
    // text to write.
    obj_playerSignature = Find(card, "PlayerInfo/PlayerSignature");
    txt_playerSignature = HudText::Find(card, "PlayerInfo/PlayerSignature");
    obj_playerCard = Find(card, "PlayerCard");
    // The decorative card's prefab is loaded as a child of this node.
    tras_playerCard = Find(card, "PlayerCard/ScaleNode");
    txt_weaponName = HudText::Find(card, "WeaponInfo/WeaponName");
    img_weaponLeft = Find<Image>(card, "WeaponInfo/weaponIcon/weapon_left");
    img_weaponRight = Find<Image>(card, "WeaponInfo/weaponIcon/weapon_right");
    img_quality = Find<Image>(card, "WeaponInfo/Quality");
    text_level = HudText::Find(card, "WeaponInfo/Level");
    text_throphy_Num = HudText::Find(card, "WeaponInfo/Throphy_Num");
}

}  // namespace Quillory
