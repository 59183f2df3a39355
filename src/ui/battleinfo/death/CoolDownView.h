#pragma once

#include "engine/timeline/PlayableDirector.h"
#include "engine/ui/graphics/Image.h"
#include "ui/framework/states/TagStateOperation.h"
#include "ui/hud/common/HudText.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// The elements of the window that the dead player sees, found by their paths.
class CoolDownView final : public IUIView, public Tracked {
public:
    Ref<SceneObject> RankNumParent, ExitBtn, SurvivingBoard;
    HudText RankNum, SurvivingTitle, SurvivingNum;

    /// The card of whom the dead player watches; its look is 1 for an enemy.
    Ref<SceneObject> WatchRootNode, obj_divLine, obj_playerSignature, obj_playerCard, tras_playerCard;
    Ref<TagStateOperation> tag_WatcherStatus;
    Ref<Image> WatcherIcon, img_weaponLeft, img_weaponRight, img_quality;
    HudText WatcherName, txt_playerSignature, txt_weaponName, text_level, text_throphy_Num;

    /// The animations of the death, of the camera's move to another player, and of the return.
    Ref<PlayableDirector> anim_Step1, anim_Step2, anim_Step3;

    Ref<SceneObject> PVENode, PVEADBtn, PVEMoneyBtn, PVEExitBtn;
    HudText PVEReviveNum;

    /// Finds the elements. The template also holds the monster mode's view, which this switches off.
    void CreateView(SceneObject& root) override;
    void DestroyView() override {}
};

}  // namespace Quillory
