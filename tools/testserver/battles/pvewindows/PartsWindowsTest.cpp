#include <numeric>

#include "battle/pve/PartsInfoComponent.h"
#include "protocol/messages/TablesGToP.h"
#include "testserver/battles/pvewindows/PVEWindowsTest.h"
#include "ui/framework/helpers/ImageHelpers.h"
#include "ui/pve/PVEUtil.h"
#include "ui/pve/parts/PageTouchScrollRect.h"
#include "ui/pve/parts/PartsWindow_2.h"

namespace Quillory {

using namespace PbProtocol;

namespace {

/// Describes a window that offers skills. Each of the two versions of the monster mode has its own.
struct PartsWindowKind {
    std::string window;
    /// The `chooseType` that the window sends with the player's choice.
    EPVESkillChooseType sentType{};
    /// How many messages about pauses the window sends for each offer.
    int pauseMessages = 0;
};

}  // namespace

class PartsWindowsTest : public PVEWindowsTest, public ::testing::WithParamInterface<PartsWindowKind> {
protected:
    /// Starts a battle in the newer version of the monster mode, and replaces the window that offers skills with
    /// `window`.
    [[nodiscard]] bool EnterWith(const std::string& window) {
        if (!EnterQuietCave()) return false;
        Manager::Get<UIManager>()->DestroyWindow("InGamePartsWindow", /*auto_animation=*/false);
        RunFrames(1);
        Manager::Get<UIManager>()->ShowWindow(window, /*auto_animation=*/false);
        return true;
    }
    /// Reports as the server does that the player has 12 skills, all at this level.
    void OwnTwelveParts(int32_t level) {
        std::vector<int32_t> parts(12);
        std::iota(parts.begin(), parts.end(), kFirstPart);
        Offer(EPVESkillChooseType_All, parts, /*stamp=*/0, level);
    }
    static std::string Card(int number) { return Format("{0}/Offer/Cards/Card{1}", GetParam().window, number); }
};

INSTANTIATE_TEST_SUITE_P(Both, PartsWindowsTest,
                         ::testing::Values(PartsWindowKind{.window = "InGamePartsWindow",
                                                           .sentType = EPVESkillChooseType_LevelUp},
                                           PartsWindowKind{.window = "InGamePartsWindow1", .pauseMessages = 2}),
                         [](const auto& kind) { return kind.param.window; });

TEST_P(PartsWindowsTest, TapSendsOneChoiceEvenAfterReopening) {
    ASSERT_TRUE(EnterWith(GetParam().window));
    for (int round = 1; round <= 2; ++round) {
        const int64_t stamp = 70 + round;  // Any number that differs for each offer.
        constexpr int32_t kLevel = 1, kSecondPart = kFirstPart + 1;
        Offer(EPVESkillChooseType_LevelUp, {kFirstPart, kSecondPart}, stamp, kLevel);
        EXPECT_TRUE(Battle().Pause());
        // Taps before the cards have appeared must be ignored: the player's thumb may still be turning the view.
        ui.TapAt(UIDriver::MiddleOf(At(Card(1))));
        ASSERT_TRUE(PlayUntilVisible(Card(2)));
        EXPECT_FALSE(IsVisible(Card(3)));
        ASSERT_TRUE(Tap(Card(2)));
        EXPECT_EQ(Choices(), round);
        const auto choice = LastChoice();
        EXPECT_EQ(choice.timeStamp, stamp);
        EXPECT_EQ(choice.choosePassiveSkillId, kSecondPart);
        EXPECT_EQ(choice.actorIndex, kPlayer);
        EXPECT_EQ(choice.chooseType, GetParam().sentType);
        EXPECT_FALSE(Battle().Pause());
        EXPECT_EQ(Sent(MSGID_C2BATTLE_PVEGAMEPAUSE_REQ), round * GetParam().pauseMessages);

        // When the window is shown again, the answered offer doesn't return.
        Manager::Get<UIManager>()->HideWindow(GetParam().window, false);
        Manager::Get<UIManager>()->ShowWindow(GetParam().window, false);
        Play(0.5f);
        EXPECT_FALSE(IsVisible(Card(1)));
        EXPECT_FALSE(Battle().Pause());
    }
}

TEST_P(PartsWindowsTest, InvalidOffersDoNotLeaveBattlePaused) {
    ASSERT_TRUE(EnterWith(GetParam().window));

    // An offer without skills, and events that normally follow a complete offer.
    Offer(EPVESkillChooseType_LevelUp, {}, /*stamp=*/5);
    RaiseEvent(Quillory_ECS_UI_PartsOnGet);
    RaiseEvent(Quillory_ECS_UI_PVE2LuckyWheelFinish);
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre("PartsList = 0!"));
    EXPECT_FALSE(Battle().Pause());

    // Too many skills, and unknown ones, with the highest possible level. Each offer arrives twice. The player can
    // still choose one of the cards.
    for (const std::vector<int32_t>& parts : {std::vector(40, kFirstPart), {7, -1, INT32_MAX}}) {
        for (int i = 0; i < 2; ++i) Offer(EPVESkillChooseType_LevelUp, parts, /*stamp=*/6, /*level=*/INT32_MAX);
        ASSERT_TRUE(PlayUntilVisible(Card(3)));
        ASSERT_TRUE(Tap(Card(3)));
        EXPECT_FALSE(Battle().Pause());
    }
    EXPECT_EQ(Choices(), 2);
}

TEST_F(PartsWindowsTest, AdvertIsRequestedForOpenOfferUnlessScriptsRefuse) {
    ASSERT_TRUE(EnterQuietCave());
    Eval("function SDKManager.FetchRewardAd(...) fetched = table.concat({...}, ' ') end");

    // No advert is requested without an offer, nor if the script function returns false.
    PartsWindow_2::OnGetAllPartsBtnClick();
    constexpr int64_t kStamp = 123456789012;
    Offer(EPVESkillChooseType_LevelUp, {kFirstPart}, kStamp);
    Eval("function SDKManager.CheckNeedFetchAd() return false end");
    PartsWindow_2::OnGetAllPartsBtnClick();
    EXPECT_EQ(Eval("return fetched"), "");

    // If the function returns nothing, the advert is requested. The scripts receive its purpose, the offer and a count.
    Eval("function SDKManager.CheckNeedFetchAd() end");
    PartsWindow_2::OnGetAllPartsBtnClick();
    RunFrames(3);
    constexpr int32_t kPurpose = EFetchRewardAdSourceType_PveAllBuff, kCount = 1;
    EXPECT_EQ(Eval("return fetched"), Format("{0} {1} {2}", kPurpose, kStamp, kCount));
    EXPECT_EQ(Sent(MSGID_C2BATTLE_ADWATCH_REQ), 1);
    EXPECT_EQ(Last<C2BattleWatchAdReq>(MSGID_C2BATTLE_ADWATCH_REQ).sceneId, Room().id);
}

TEST_F(PartsWindowsTest, BarAndPauseWindowShowOwnedParts) {
    ASSERT_TRUE(EnterWith("InGamePartsWindow1"));
    constexpr int32_t kMaxLevel = 5;
    OwnTwelveParts(kMaxLevel);
    EXPECT_EQ(TextAt("PVESkillBarWindow/Bar/Skill6/Point/TargetNum"), "MAX");
    PVEUtil::Parts()->OwnedPartsList[0].PartLevel = 2;
    RaiseEvent(Quillory_ECS_UI_AllPartsInfoGot);
    EXPECT_EQ(TextAt("PVESkillBarWindow/Bar/Skill1/Point/TargetNum"), "2");

    // The pause window lists the damage that each skill has dealt.
    ASSERT_TRUE(Tap("MonsterButtonsWindow/Pause"));
    EXPECT_EQ(TextAt("IngamePVEPauseWindow/Panel/Skills/Skill6/Damage"), "0");
}

TEST_F(PartsWindowsTest, ListOfOwnedPartsShowsDetailsAndSnapsToPages) {
    ASSERT_TRUE(EnterWith("InGamePartsWindow1"));
    OwnTwelveParts(/*level=*/1);
    RaiseEvent(Quillory_ECS_UI_AllPartsInfoGot);
    const std::string owned = "InGamePartsWindow1/Owned/";
    EXPECT_EQ(TextAt(owned + "Closed/Count"), "12");
    ASSERT_TRUE(Tap(owned + "Closed/Open"));
    Play(0.2f);

    // The first tap on a skill shows its details, the second one hides them. The third one doesn't show them again.
    for (const bool shown : {true, false, false}) {
        ASSERT_TRUE(Tap(std::to_string(kFirstPart + 1)));  // Each icon is named after its skill.
        EXPECT_EQ(IsVisible(owned + "Detail"), shown);
    }

    // The list has three pages, which are 300 pixels wide. After a drag by this many pixels, it moves to the nearest
    // page.
    const auto& pages = *At(owned + "Opened/Pages").GetComponent<PageTouchScrollRect>();
    EXPECT_EQ(At(owned + "Opened/Pips").GetTransform().ChildCount(), 3u);
    for (const auto& [pixels, page] : {std::pair(-60.0f, 0), {-220.0f, 1}, {-900.0f, 2}}) {
        ASSERT_TRUE(ui.Drag(owned + "Opened/Pages", {pixels, 0}, /*frames=*/10));
        Play(0.3f);
        EXPECT_EQ(pages.PageNum(), page);
        EXPECT_NEAR(pages.NormalizedPosition(Axis::Horizontal), page / 2.0f, 0.001f);
    }
}

class LuckyWheelTest : public PVEWindowsTest {
protected:
    const std::string wheel = "IngamePVELuckyWheelWindow/Wheel/Dynamic", cards = "InGamePartsWindow/Results";

    /// Returns whether the lucky wheel has marked exactly these skills and items as won. Compares their icons.
    bool ShowsAsWon(const std::vector<int32_t>& parts) {
        std::multiset<const Sprite*> marked, wanted;
        for (int slot = 1; slot <= 8; ++slot) {
            if (IsVisible(Format("{0}/Slot{1}/Won", wheel, slot)))
                marked.insert(SpriteAt(Format("{0}/Slot{1}/Icon", wheel, slot)));
        }
        for (const int32_t part : parts) {
            SetImage(At(cards + "/Cards/Card3/Icon").GetComponent<Image>(), PVEUtil::PartRow(part)->icon_path);
            wanted.insert(SpriteAt(cards + "/Cards/Card3/Icon"));
        }
        return marked == wanted;
    }

    /// Sends the skills and items that the player wins. `stamp` identifies them.
    void Spin(const std::vector<int32_t>& parts, int64_t stamp) { Offer(EPVESkillChooseType_LuckyWheel, parts, stamp); }

    /// Waits until the results replace the wheel, and confirms them. Checks that this ends the pause, and that the
    /// server receives the stamp.
    void ConfirmResults(int64_t stamp) {
        ASSERT_TRUE(PlayUntilVisible(cards));
        EXPECT_FALSE(IsVisible(wheel));
        Play(4);
        EXPECT_TRUE(Battle().Pause());
        const int before = Choices();
        ASSERT_TRUE(Tap(cards + "/Confirm"));
        EXPECT_EQ(Choices(), before + 1);
        const auto confirmation = LastChoice();
        EXPECT_EQ(confirmation.timeStamp, stamp);
        EXPECT_EQ(confirmation.choosePassiveSkillId, 0) << "there is nothing to choose from";
        EXPECT_EQ(confirmation.actorIndex, 1);
        EXPECT_EQ(confirmation.chooseType, EPVESkillChooseType_LuckyWheel);
        EXPECT_FALSE(Battle().Pause());
    }
};

TEST_F(LuckyWheelTest, StopsAtOneResultAfterTheOther) {
    ASSERT_TRUE(EnterQuietCave());
    const std::vector<int32_t> won = {kFirstPart + 2, kFirstPart + 4};
    Spin(won, /*stamp=*/11);
    Play(1.2f);
    EXPECT_TRUE(Battle().Pause() && ShowsAsWon({}));
    ASSERT_TRUE(PlayUntil([&] { return ShowsAsWon({won[0]}); }, 5));
    ASSERT_TRUE(PlayUntil([&] { return ShowsAsWon(won); }, 5));
    ConfirmResults(/*stamp=*/11);

    // The player can skip the animation.
    Spin(won, /*stamp=*/12);
    ASSERT_TRUE(PlayUntilVisible(wheel));
    ASSERT_TRUE(Tap(wheel + "/Skip"));
    EXPECT_TRUE(ShowsAsWon(won));
    ConfirmResults(/*stamp=*/12);
}

TEST_F(LuckyWheelTest, SpinsAgainForLaterOffers) {
    ASSERT_TRUE(EnterQuietCave());
    // The second offer arrives while the wheel is still spinning for the first one.
    Spin({kFirstPart + 2, kFirstPart + 4}, /*stamp=*/13);
    Play(1);
    Spin({kFirstPart}, /*stamp=*/14);
    ASSERT_TRUE(PlayUntil([&] { return ShowsAsWon({kFirstPart}); }, 5));

    // The third offer arrives just before the wheel would disappear, and the cards with the results of the second one
    // would replace it.
    Spin({kFirstPart + 1}, /*stamp=*/15);
    ASSERT_TRUE(PlayUntil([&] { return ShowsAsWon({kFirstPart + 1}) || IsVisible(cards); }, 5));
    EXPECT_FALSE(IsVisible(cards)) << "the wheel should spin for the third offer first";
    ConfirmResults(/*stamp=*/15);
}

TEST_F(LuckyWheelTest, PlayerReceivesMoreResultsThanWheelHasSlots) {
    ASSERT_TRUE(EnterQuietCave());
    constexpr int kSlots = 8;
    Spin(std::vector(kSlots + 1, kFirstPart), /*stamp=*/16);
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre("LuckyWheelView: finalParts长度9与items长度8不符!"));
    ConfirmResults(/*stamp=*/16);
}

TEST_F(LuckyWheelTest, LeavingDuringSpinDoesNotAffectNextBattle) {
    ASSERT_TRUE(EnterQuietCave());
    Spin({kFirstPart}, /*stamp=*/11);
    Play(0.6f);
    ASSERT_TRUE(LeaveBattle());
    ASSERT_TRUE(EnterEmptyCave());
    EXPECT_FALSE(PlayUntil([&] { return Battle().Pause() || IsVisible(wheel) || IsVisible(cards); }, 6));
}

}  // namespace Quillory
