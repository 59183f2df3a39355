#pragma once

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/graphics/Image.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/framework/states/TagStateOperation.h"
#include "ui/hud/common/HudText.h"
#include "ui/hud/common/IUIView.h"
#include "ui/hud/models/PlayerDataModel.h"

namespace Quillory {

/// The scoreboard of the cowboy modes, with one row per camp. When it is collapsed, only the first row is visible.
class IngameCowScoreView final : public Component {
public:
    Ref<Transform> CloseNode, OpenNode;
    /// The rows, starting with rank 1. Each row needs child objects named "Name" and "Score". The first half also needs
    /// "Name1" and "Name2", and every row from the third on needs "RankNum".
    std::vector<Ref<Transform>> RankTransForms;
    AssetRef<Material> myMaterial, otherMaterial;
    Color myNameColor, otherNameColor;
    Ref<SceneObject> OpenInfoButton, CloseInfoButton, CloseMultiInfoButton;

    FIELDS(IngameCowScoreView, CloseNode, OpenNode, RankTransForms, myMaterial, otherMaterial, myNameColor,
           otherNameColor, OpenInfoButton, CloseInfoButton, CloseMultiInfoButton, _isScoreInfoOpen)

    void CreateView();
    void DestroyView();
    /// Sets whether each camp consists of two players. If so, each row shows two names, and half of the rows are
    /// hidden.
    void SetGameModel(bool isTwoPlayerMode);
    bool IsScoreInfoOpen() const { return _isScoreInfoOpen; }
    void SetScoreInfoOpen(bool open);
    /// Fills the row for a rank. Does nothing if the row is missing or collapsed.
    void SetInfo(const std::vector<PlayerDataModel::PlayerData*>& players, int32_t rank, int32_t score,
                 int32_t localCamp) const;

private:
    std::vector<HudText> NameTextList, MultiNameTextList, RankTextList, ScoreTextList;
    bool _isTwoPlayerMode = false;
    bool _isScoreInfoOpen = false;
};

class IngameCowBattleView final : public Component, public IUIView {
public:
    /// The map, which scrolls beneath the player's icon. It contains the hat's icon and `MysteriousBox`, the parent of
    /// the box markers.
    Ref<Image> MiniMapImage;
    Ref<Transform> MiniMapPlayerIcon, MysteriousBox;
    /// Appearance of the hat's icon: state 0 while the hat is announced, state 1 while it is on the ground, state 2
    /// while a player wears it.
    Ref<TagStateOperation> CowHatStateIcon;
    /// Arrow pointing to the hat while it is outside the visible part of the map. The unrotated image must point 130
    /// degrees clockwise from straight up.
    Ref<Transform> CowHatDirectionTips, CowHatDirectionArrow;
    /// The arrow is hidden if the hat is within these distances of the player, in metres: `_X` along the world's x
    /// axis, and `_Y` along its z axis.
    float cowHatDirectionTipsRange_X = 40, cowHatDirectionTipsRange_Y = 28;
    std::string cowHatpath = "Prefab/GFX/Game/GFX_Football_YellowSign";
    std::string mysteriousBoxPath = "Prefab/UI/Ingame/MysteriousBoxMapUI";
    std::string CreateNodePath = "Prefab/Game/CowHatPreCreateNode";

    /// The local player's score and rank.
    HudText ScoreTipsText, RankTipsText;
    /// The panel that shows the score and the rank.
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
