/*
 * Encodes small tables, hands them to a `ProfileManager` as assets, and checks what its lookups
 * return. Each test first adds its tables and then calls `Init`, which asks for the bytes of every
 * table by path. Tables that a test doesn't add get empty bytes, and so load as empty tables
 * without an error.
 */
#include "protocol/profile/ProfileManager.h"

#include "core/CoreServices.h"
#include "engine/testing/GameTest.h"
#include "protocol/codec/Codec.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"

namespace Quillory {

using namespace PbProtocol;
using namespace testing;
using namespace std::literals;

class ProfileManagerTest : public GameTest {
protected:
    // `profiles` is already constructed when this body runs. That is early enough, because its
    // constructor only creates empty messages, and the bytes are first needed in `Init`.
    ProfileManagerTest() {
        Runtime::State<CoreServices>().assetBytes = [this](const std::string& path) {
            asked.push_back(path);
            const auto found = assets.find(path);
            // An unknown path gives an empty string, not a missing value, so that it counts as an
            // asset without bytes.
            return found != assets.end() ? std::optional(found->second) : std::optional(""s);
        };
    }

    template <MessageClass Table>
    void Add(const Table& table) {
        // Has to be the same path that the constructor of `ProfileManager` builds. Adding a table
        // twice replaces the first one.
        assets["Profile/"s + Table::Schema.name] = Encode(table);
    }

    std::map<std::string, std::string> assets;
    std::vector<std::string> asked;
    ProfileManager profiles;
};

TEST_F(ProfileManagerTest, LoadsOtherTablesIfOneIsMalformed) {
    // The table SkillInfos ends with a field of 127 bytes (7F), but the bytes are missing.
    Add(EffectLevel{.infos = {{.tblId = 1}}});
    Add(PVE2WeaponInfos{.infos = {{.tblId = 2}, {.tblId = 3}}});
    // The row with ID 4 is complete and comes before the malformed field, so the decoder can read
    // it before it fails.
    assets["Profile/SkillInfos"] = Encode(SkillInfos{.infos = {{.tblId = 4}}}) + "\x0A\x7F";

    EXPECT_TRUE(profiles.Init());
    EXPECT_THAT(TakeErrors(), ElementsAre(AllOf(HasSubstr("Profile/SkillInfos"), HasSubstr("exceeds the data"))));
    EXPECT_EQ(asked.size(), 41) << "should load all tables of the game";
    EXPECT_EQ(asked.front(), "Profile/EffectLevel");
    // This table comes after `SkillInfos` in the list, so loading went on after the error.
    EXPECT_EQ(asked.back(), "Profile/PVE2WeaponInfos");

    EXPECT_EQ(profiles.GetPVE2WeaponInfosInfos().size(), 2);
    EXPECT_TRUE(profiles.Get<PVE2WeaponInfos>());

    // The malformed table counts as missing.
    EXPECT_FALSE(profiles.Get<SkillInfos>());
    // The row with ID 4 must be gone too, although its own bytes were valid.
    EXPECT_TRUE(profiles.GetSkillInfosInfos().empty());
    EXPECT_FALSE(profiles.GetSkillInfosDataByID(4));
    EXPECT_TRUE(profiles.GetBuffInfosInfos().empty()) << "an asset without bytes should be an empty table";
    // An empty table still counts as loaded, so this isn't null, unlike for the malformed table
    // above.
    EXPECT_TRUE(profiles.Get<BuffInfos>());
}

TEST_F(ProfileManagerTest, FindsFirstRowWithId) {
    Add(BuffInfos{.infos = {{.tblId = 7}, {.tblId = 7}}});
    profiles.Init();
    // Both rows have the same contents, so only the address tells which one was found.
    EXPECT_EQ(profiles.GetBuffInfosDataByID(7), &profiles.GetBuffInfosInfos()[0]);
    EXPECT_FALSE(profiles.GetBuffInfosDataByID(8));
}

TEST_F(ProfileManagerTest, FindsFirstSettingWithName) {
    Add(GameConfig{.infos = {{.name = "gravity", .valueInt = 10}, {.name = "gravity", .valueInt = 11}}});
    Add(PVE2GameConfig{.infos = {{.name = "wave", .valueInt = 3}}});
    profiles.Init();
    EXPECT_EQ(profiles.GetGameConfigDataByName("gravity")->valueInt, 10);
    EXPECT_FALSE(profiles.GetGameConfigDataByName("Gravity")) << "names should be case-sensitive";
    EXPECT_EQ(profiles.GetPVE2GameConfigDataByName("wave")->valueInt, 3);
}

TEST_F(ProfileManagerTest, FindsGuidesOfType) {
    Add(GuideInfo{.infos = {{.tblId = 1, .guideType = 2}, {.tblId = 2, .guideType = 3}, {.tblId = 3, .guideType = 2}}});
    profiles.Init();
    // `testing::Field` is written in full because `Quillory` has a `Field` of its own.
    const auto hasId = [](int32_t id) { return Pointee(testing::Field(&GuideInfoData::tblId, id)); };
    EXPECT_THAT(profiles.GetGuideInfosByType(2), ElementsAre(hasId(1), hasId(3)));
    EXPECT_THAT(profiles.GetGuideInfosByType(4), IsEmpty());
}

TEST_F(ProfileManagerTest, KeepsOrderOfBattlePools) {
    // The IDs descend, so sorting the rows by ID would put 9 at index 1 and fail the test.
    Add(EnterBattlePool{.infos = {{.tblId = 9}, {.tblId = 4}}});
    profiles.Init();
    EXPECT_EQ(profiles.GetEnterBattlePoollinkedList()[1].tblId, 4);
}

TEST_F(ProfileManagerTest, FindsTypeOfEffect) {
    Add(EffectType{.infos = {{.tblId = 5}, {.tblId = 6}}});
    // No `EffectType` row has ID 99, so the first "smoke" gets no entry, and the second one
    // provides type 6.
    Add(EffectLevel{.infos = {{.effectName = "smoke", .typeId = 99}, {.effectName = "smoke", .typeId = 6}}});
    profiles.Init();
    EXPECT_EQ(profiles.GetEffectTypeData("smoke")->tblId, 6) << "a row with an unknown type should be skipped";
    EXPECT_FALSE(profiles.GetEffectTypeData("fire"));
}

TEST_F(ProfileManagerTest, FindsSkillSkinAndActorOfItem) {
    // An item refers to another row with `item_id`. Its type says in which table this row is.
    Add(ItemInfos{.infos = {{.tblId = 1, .item_id = 70, .item_type = EItemType_Skill},
                            {.tblId = 2, .item_id = 70, .item_type = EItemType_Skin},
                            {.tblId = 3, .item_id = 70, .item_type = EItemType_Weapon},
                            {.tblId = 4, .item_type = EItemType_Skill}}});
    // The row with ID 0 is there on purpose. Item 4 is a skill with `item_id` 0, and would find
    // this row if 0 were treated as a normal ID.
    Add(SkillInfos{.infos = {{.tblId = 0}, {.tblId = 70}}});
    Add(SkinInfos{.infos = {{.tblId = 70}}});
    // Row 0 does the same for actors, where no check of the item type could hide the mistake.
    Add(ActorInfos{.infos = {{.tblId = 0}, {.tblId = 70}}});
    profiles.Init();

    // Returns whether a skill, a skin and an actor are found for the item.
    const auto known = [&](int32_t item) {
        return std::array{profiles.GetSkillInfoByItemID(item) != nullptr, profiles.GetSkinInfoByItemID(item) != nullptr,
                          profiles.GetActorInfoByItemID(item) != nullptr};
    };
    // All three tables have a row 70, so only the item type keeps the skin from being found here.
    EXPECT_THAT(known(1), ElementsAre(true, false, true));
    EXPECT_THAT(known(2), ElementsAre(false, true, true));
    EXPECT_THAT(known(3), ElementsAre(false, false, true)) << "an actor should be found for any type of item";
    EXPECT_THAT(known(4), ElementsAre(false, false, false)) << "should find nothing if item_id is 0";
    EXPECT_THAT(known(5), ElementsAre(false, false, false)) << "there is no item 5";
}

}  // namespace Quillory
