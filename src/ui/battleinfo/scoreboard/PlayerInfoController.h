#pragma once

#include <array>
#include <vector>

#include "engine/render/CommandList.h"
#include "engine/ui/graphics/Image.h"
#include "ui/battleinfo/scoreboard/BattleInfoView.h"
#include "ui/framework/states/TagStateOperation.h"
#include "ui/hud/common/HudText.h"
#include "ui/hud/common/UIController.h"

namespace Quillory {

struct ActorBattleInfo;
class GameEntity;
struct MvpChangeEvent;

/// One row of the scoreboard.
class PlayerInfoItem {
public:
    /// Hides `row` until an actor is assigned to it.
    explicit PlayerInfoItem(SceneObject& row);

    /// Index of the actor in this row; 0 if the row is empty.
    uint64_t index = 0;

    /// Shows an actor in this row. If `numbers` is null, keeps the numbers shown before.
    void SetInfo(const GameEntity* entity, const ActorBattleInfo* numbers);
    void setIsMVP(int32_t mvpIndex) const;
    void Clear();

private:
    void DrawPortrait(int32_t icon) const;
    void DrawWeaponIcon(const GameEntity& entity) const;

    Ref<SceneObject> root, Gobj_MVP_Flag;
    /// Highlights the local player. Their row is in state 0, all other rows are in state 1.
    Ref<TagStateOperation> TagState_Name;
    HudText Txt_PlayerName, Txt_KillsNum, Txt_DeathNum, Txt_AssistNum;
    Ref<Image> Img_PlayerIcon, Img_PlayerIcon_Bg, Img_Weapon_Bg, Img_WeaponIcon_L, Img_WeaponIcon_R;
};

/// Fills the scoreboard's two lists in the order of the actors. If there are too few rows, the remaining players are
/// omitted.
class PlayerInfoController final : public UIController<BattleInfoView> {
private:
    using Rows = std::vector<PlayerInfoItem>;

    void SetUp() override;
    void Attach() override;

    void Refresh();
    void RefreshItem(const EvtParam& event);
    void refreshMVP(const MvpChangeEvent& event);
    PlayerInfoItem* FindItem(uint64_t index);

    /// Rows for the player's team, and rows for the enemies.
    std::array<Rows, 2> playerInfoItems;
};

}  // namespace Quillory
