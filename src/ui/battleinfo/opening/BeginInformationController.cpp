#include "ui/battleinfo/opening/BeginInformationController.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/match/MatchTips.h"
#include "battle/match/SceneInfoComponent.h"
#include "core/lua/LuaManager.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesQToW.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

void BeginInformationController::SetTips() {
    const SceneInfoComponent* scene = GetSceneInfo();
    if (!scene || !scene->sceneInfosData) return;
    const IngameOpenAnimationView& view = *m_View;
    const auto& row = *scene->sceneInfosData;

    // In the description of the rules, {0} is the score that wins.
    if (isSingleBattle) {
        HudUtil::Write(view.Battle_TipsTitle, IngameText(row.desc_Mode));
        HudUtil::WriteFormat(view.Battle_TipsContent, IngameText(row.descript), scene->score);
    } else {
        // The panel for modes with two teams also shows the name of the map. In their rules, {1} is the time for which
        // a team has to hold that score. The text says 2 seconds less than the actual time.
        const int32_t shownHoldSeconds = scene->rushtime - 2;
        HudUtil::Write(view.TipsTitle, IngameText(row.desc_Mode));
        HudUtil::Write(view.TipsName, IngameText(row.scene_path));
        HudUtil::WriteFormat(view.TipsContent, IngameText(row.descript), scene->score, shownHoldSeconds);
        HudUtil::Show(HudUtil::At(view.modelImage, scene->gameModeId), true);
    }

    // In the monster mode, a script shows the player's rank.
    auto* scripts = Manager::Get<LuaManager>();
    if (scripts && scene->gameModeId == PbProtocol::EGameModeType_PVE)
        scripts->CallFunction("CommonUITool.SetPVERankIcon", view.PVERankImg.Get(), view.PVERankName.Get());
}

void BeginInformationController::SetGroup() {
    m_bluePlayers.clear();
    m_redPlayers.clear();
    const auto* actor = GetPlayerComponent<ActorDataComponent>();
    if (!actor || !m_PlayerDataModel) return;
    for (const auto& player : m_PlayerDataModel->PlayerIndexes)
        (player.CampIndex == actor->Camp ? m_bluePlayers : m_redPlayers).push_back(&player);
}

void BeginInformationController::HideExtraNode(std::span<const Ref<Transform>> nodes, int32_t playerCount) {
    for (auto i = std::ssize(nodes) - 1; i >= std::max(playerCount, 0); --i) HudUtil::Show(nodes[i], false);
}

}  // namespace Quillory
