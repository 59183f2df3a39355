#pragma once

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/graphics/Image.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/framework/states/TagStateOperation.h"
#include "ui/hud/common/HudText.h"
#include "ui/hud/common/IUIView.h"
#include "ui/hud/models/PlayerDataModel.h"

namespace Quillory {

/// The board of the cowboy modes, with a row for each camp. Folded, it shows the first.
class IngameCowScoreView final : public Component {
public:
    Ref<Transform> CloseNode, OpenNode;
    /// Rows from rank 1. Each has "Name" and "Score", the first half "Name1" and "Name2", and the third on "RankNum".
    std::vector<Ref<Transform>> RankTransForms;
    AssetRef<Material> myMaterial, otherMaterial;
    Color myNameColor, otherNameColor;
    Ref<SceneObject> OpenInfoButton, CloseInfoButton, CloseMultiInfoButton;

    FIELDS(IngameCowScoreView, CloseNode, OpenNode, RankTransForms, myMaterial, otherMaterial, myNameColor,
           otherNameColor, OpenInfoButton, CloseInfoButton, CloseMultiInfoButton, _isScoreInfoOpen)

    void CreateView();
    void DestroyView();
    /// Sets how many players a camp has. With two, half of the rows show two names each.
    void SetGameModel(bool isTwoPlayerMode);
    bool IsScoreInfoOpen() const { return _isScoreInfoOpen; }
    void SetScoreInfoOpen(bool open);
    /// Fills the row of a rank; nothing for a rank whose row is folded away or missing.
    void SetInfo(const std::vector<PlayerDataModel::PlayerData*>& players, int32_t rank, int32_t score,
                 int32_t localCamp) const;

private:
    std::vector<HudText> NameTextList, MultiNameTextList, RankTextList, ScoreTextList;
    bool _isTwoPlayerMode = false;
    bool _isScoreInfoOpen = false;
};

class IngameCowBattleView final : public Component, public IUIView {
public:
    /// The map moves below the player's arrow; the hat's icon and `MysteriousBox` lie on it.
    Ref<Image> MiniMapImage;
    Ref<Transform> MiniMapPlayerIcon, MysteriousBox;
    /// The icon's looks: the hat is announced, lies, or is worn.
    Ref<TagStateOperation> CowHatStateIcon;
    /// The pointer to a hat that is further away than the ranges, in metres along x and z. Unturned, its arrow points
    /// 130 degrees to the right.
    Ref<Transform> CowHatDirectionTips, CowHatDirectionArrow;
    float cowHatDirectionTipsRange_X = 40, cowHatDirectionTipsRange_Y = 28;
    std::string cowHatpath = "Prefab/GFX/Game/GFX_Football_YellowSign";
    std::string mysteriousBoxPath = "Prefab/UI/Ingame/MysteriousBoxMapUI";
    std::string CreateNodePath = "Prefab/Game/CowHatPreCreateNode";

    /// The local player's score and rank, and their panel.
    HudText ScoreTipsText, RankTipsText;
    Ref<CanvasGroup> SocreBGCanvasGroup;
    Ref<AnimationOperation> ScoreTipsAnimation, windowAnimation;
    Ref<IngameCowScoreView> scoreView;

    FIELDS(IngameCowBattleView, MiniMapImage, MiniMapPlayerIcon, MysteriousBox, CowHatStateIcon, CowHatDirectionTips,
           CowHatDirectionArrow, cowHatDirectionTipsRange_X, cowHatDirectionTipsRange_Y, cowHatpath, mysteriousBoxPath,
           CreateNodePath, SocreBGCanvasGroup, ScoreTipsAnimation, windowAnimation, scoreView)

    void CreateView(SceneObject& root) override;
    void DestroyView() override;
};

}  // namespace Quillory
