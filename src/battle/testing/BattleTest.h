#pragma once

#include "assets/testing/AssetTest.h"
#include "battle/testing/BattleManagers.h"
#include "core/CoreServices.h"
#include "core/events/MassEventManager.h"
#include "protocol/codec/Codec.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"

namespace Quillory {

/// Base of tests with a battle: the managers that it needs, on tables and assets of the test's own. The test adds to
/// `tables` and `content`, then calls `StartManagers`.
class BattleTest : public AssetTest {
protected:
    BattleTest() {
        AddTable(PbProtocol::SceneInfos{.infos = {{.tblId = 1, .scene_path = "Harbour", .game_mode_id = 1}}});
        AddTable(PbProtocol::GameModeInfos{.infos = {{.tblId = 1, .score_type = PbProtocol::EGameModeType_KillEvent}}});
    }

    template <MessageClass Record>
    void AddTable(const Record& table) {
        tables[std::string("Profile/") + Record::Schema.name] = Encode(table);
    }

    void StartManagers() {
        content.Bundle("drop_points.vessand").Add("MapInfos/Harbour_dropEntityBornPointInfo", "data", "{}");
        content.Write();
        StartAssets();
        Runtime::State<CoreServices>().assetBytes = [this](const std::string& path) { return Table(path); };
        battle = &StartBattleManagers();
    }

    void StartBattle() {
        battle->OnEnterFight({.sceneId = 77, .sceneTblId = 1, .camp = 2});
        MassEventManager::GetInstance().InitObjectPool(100, 128);
        battle->StartUp();
    }

    TestContent content;
    std::map<std::string, std::string> tables;
    FightGame* battle = nullptr;

private:
    std::optional<std::string> Table(const std::string& path) {
        const auto found = tables.find(path);
        return found == tables.end() ? std::optional(std::string()) : std::optional(found->second);
    }
};

}  // namespace Quillory
