#pragma once

#include "engine/timeline/PlayableDirector.h"
#include "engine/ui/graphics/Image.h"
#include "ui/framework/states/TagStateOperation.h"
#include "ui/hud/common/HudText.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// The elements of the death window. `CreateView` finds them by their paths.
class CoolDownView final : public IUIView, public Tracked {
public:
    Ref<SceneObject> RankNumParent, ExitBtn, SurvivingBoard;
    HudText RankNum, SurvivingTitle, SurvivingNum;

    /// Card of the player being spectated. `tag_WatcherStatus` is in state 1 for enemies.
    Ref<SceneObject> WatchRootNode, obj_divLine, obj_playerSignature, obj_playerCard, tras_playerCard;
    Ref<TagStateOperation> tag_WatcherStatus;
    Ref<Image> WatcherIcon, img_weaponLeft, img_weaponRight, img_quality;
    HudText WatcherName, txt_playerSignature, txt_weaponName, text_level, text_throphy_Num;

    /// `anim_Step1` plays when the player dies, `anim_Step2` when the camera moves to another player, and `anim_Step3`
    /// when the player respawns.
    Ref<PlayableDirector> anim_Step1, anim_Step2, anim_Step3;

    Ref<SceneObject> PVENode, PVEADBtn, PVEMoneyBtn, PVEExitBtn;
    HudText PVEReviveNum;

    /// Finds the elements. Deactivates the children of `root` that only `IngamePVERebirthWindow` uses.
    void CreateView(SceneObject& root) override;
    void DestroyView() override {}

private:
    /// Finds the elements of the spectated player's card.
    void FindPlayerCard(const SceneObject* card);
};

}  // namespace Quillory
