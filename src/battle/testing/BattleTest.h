/*
 * Prepares a fight in two steps whose order matters: `StartManagers` sets `battle`, and
 * `StartBattle` dereferences it. The constructor supplies linked rows: scene row 1 names mode row
 * 1, and `StartBattle` enters with scene row 1.
 */
#pragma once

#include "assets/testing/TableTest.h"
#include "battle/testing/BattleManagers.h"
#include "core/events/MassEventManager.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"

namespace Quillory {

/// Base class for tests that need a battle. Add tables and assets to `tables` and `content`, then call `StartManagers`.
class BattleTest : public TableTest {
protected:
    BattleTest() {
        AddTable(PbProtocol::SceneInfos{.infos = {{.tblId = 1, .scene_path = "Harbour", .game_mode_id = 1}}});
        AddTable(PbProtocol::GameModeInfos{.infos = {{.tblId = 1, .score_type = PbProtocol::EGameModeType_KillEvent}}});
    }

    void StartManagers() {
        content.Bundle("drop_points.vessand").Add("MapInfos/Harbour_dropEntityBornPointInfo", "data", "{}");
        // The battle's managers need assets and tables when they start, so the content has to come
        // first.
        StartContent();
        battle = &StartBattleManagers();
    }

    void StartBattle() {
        battle->OnEnterFight({.sceneId = 77, .sceneTblId = 1, .camp = 2});
        MassEventManager::GetInstance().InitObjectPool(100, 128);
        battle->StartUp();
    }

    FightGame* battle = nullptr;
};

}  // namespace Quillory
