#include "script/NewSkins.h"

#include "battle/testing/BattleTest.h"
#include "engine/files/Preferences.h"

namespace Quillory {

class NewSkinsTest : public BattleTest {
protected:
    NewSkinsTest() {
        PbProtocol::SkinInfosData skin{.tblId = 7};
        skin.ActorItemIds.Make().values = {100, 200};
        AddTable(PbProtocol::SkinInfos{.infos = {skin, {.tblId = 8}}});
        StartManagers();
    }
    void LogIn(int64_t player) {
        battle->localPlayerId = player;
        GetShowNewData();
    }
};

TEST_F(NewSkinsTest, KeepsSkinsOfPlayersApart) {
    // The first player sees the skins 9 and 5, but not skin 7.
    constexpr int64_t kFirstPlayer = 1024, kSecondPlayer = 5'000'000'000;
    LogIn(kFirstPlayer);
    EXPECT_FALSE(IsLobbyShowNewTips() || IsShowNewTips(9, /*typeID=*/2) || IsShowNewTips(7, /*typeID=*/2));
    SetShowNewData(9);
    SetShowNewData(5);
    SaveShowNewData();

    // For the second player, skin 9 is new.
    LogIn(kSecondPlayer);
    EXPECT_FALSE(IsLobbyShowNewTips() || IsShowNewTips(9, /*typeID=*/3));
    SaveShowNewData();

    // Saving right after a change of player must not mix up the two.
    battle->localPlayerId = kFirstPlayer;
    SaveShowNewData();
    // For each skin, the text contains its type, its ID, and whether the player has seen it: "type&skin:seen|".
    EXPECT_EQ(Preferences::GetString("SkinShowNewTips1024"), "2&9:1|2&7:0|0&5:1|");
    EXPECT_EQ(Preferences::GetString("SkinShowNewTips5000000000"), "3&9:0|");

    ResetShowNewData();  // Simulates a restart.
    LogIn(kFirstPlayer);
    EXPECT_TRUE(IsShowNewTips(9, /*typeID=*/0)) << "the first player has seen skin 9";
    LogIn(kSecondPlayer);
    EXPECT_FALSE(IsShowNewTips(9, /*typeID=*/0));
}

TEST_F(NewSkinsTest, FindsNewSkinsAmongMalformedEntries) {
    Preferences::SetString("SkinShowNewTips1", "||junk|1&x:0|1&8:0|1&99:0|4&7|2&7:1|3&7:0:x&y|");
    LogIn(1);
    EXPECT_TRUE(IsActorShowNewTips(100) && IsTypeShowNewTips(100, 3));
    EXPECT_FALSE(IsActorShowNewTips(200) || IsTypeShowNewTips(100, 2));
    SetShowNewData(7);
    EXPECT_FALSE(IsActorShowNewTips(100));
}

}  // namespace Quillory
