#include "actions/runner/ActionV2Component.h"
#include "battle/BattleWorld.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/views/ActorSoundCtrl.h"
#include "core/events/RaiseEvent.h"
#include "render/audio/AudioManager.h"
#include "render/audio/TemplateSounds.h"
#include "render/effects/PlayHelpers.h"
#include "testserver/testing/SampleBattleTest.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory {

using ::testing::ElementsAre;
using ::testing::IsEmpty;
using ::testing::UnorderedElementsAre;

class ActorVoicesTest : public SampleBattleTest {
protected:
    /// IDs of the sample game's sounds.
    static constexpr int32_t kBlast = 3, kPick = 5, kAlarm = 7, kVoice = 8;
    /// Actor indices.
    static constexpr int32_t kSelf = 1, kEnemy = 2;

    static AudioManager& Audio() { return *AudioManager::sharedInstance(); }

    static std::vector<std::string> Playing() {
        std::vector<std::string> clips;
        for (uint32_t tag = 1; tag < 100; ++tag) {
            if (const SoundInstance* sound = Audio().FindAudioByTag(tag)) clips.push_back(sound->GetSound()->name);
        }
        return clips;
    }

    /// Enters a battle, and gives the player one voice line for the first kill, one for streaks, and two for deaths.
    ActorSoundCtrl& EnterWithVoice() {
        EXPECT_TRUE(EnterBattle());
        // Close the kill feed, because it also plays voice lines.
        Manager::Get<UIManager>()->DestroyWindow("IngameKillRecordWindow", /*auto_animation=*/false);
        RunFrames(1);
        RenderTransformComponent& shown = *LocalPlayer().renderTransformComponent();
        auto& voice = shown.actorModel->GetOrAddComponent<ActorSoundCtrl>();
        voice.firstKillSoundIDPool = {kVoice};
        voice.killSoundIdPool = {kAlarm};
        voice.deadSoundIdPool = {kBlast, kPick};
        shown.BindActorSounds();
        Audio().ClearAll();
        return voice;
    }

    /// Reports a kill, the number `streak` in a row. Returns the clips that are playing then.
    static std::vector<std::string> SoundsAfterKill(int32_t killer, int32_t killed, int32_t streak) {
        RaiseEvent(Quillory_ECS_UI_KillInfo, [&](EvtParam& param) {
            param.iParam = killer;
            param.iParam2 = killed;
            param.iParam5 = streak;
        });
        return Playing();
    }
};

TEST_F(ActorVoicesTest, FirstKillInterruptsLineAboutStreak) {
    ActorSoundCtrl& voice = EnterWithVoice();
    // By default, every third kill of a streak is announced.
    EXPECT_THAT(SoundsAfterKill(kSelf, kEnemy, /*streak=*/2), IsEmpty());
    EXPECT_THAT(SoundsAfterKill(kSelf, kEnemy, /*streak=*/3), ElementsAre("Alarm"));
    EXPECT_THAT(SoundsAfterKill(kSelf, kEnemy, /*streak=*/1), ElementsAre("Voice"))
        << "should interrupt the line about the streak";
    EXPECT_THAT(SoundsAfterKill(kSelf, kEnemy, /*streak=*/6), ElementsAre("Voice"))
        << "should not interrupt the line about the first kill";

    Audio().ClearAll();
    voice.continuousKillTimes = 0;
    EXPECT_THAT(SoundsAfterKill(kSelf, kEnemy, /*streak=*/3), IsEmpty()) << "should no longer announce streaks";
}

TEST_F(ActorVoicesTest, DeathInterruptsLastLineWithNextOne) {
    EnterWithVoice();
    SoundsAfterKill(kSelf, kEnemy, /*streak=*/1);
    // Each of the two clips is played once before one is repeated.
    for (int round = 0; round < 3; ++round) {
        EXPECT_THAT((std::vector{SoundsAfterKill(kEnemy, kSelf, 1), SoundsAfterKill(kEnemy, kSelf, 1)}),
                    UnorderedElementsAre(ElementsAre("Blast"), ElementsAre("Pick")));
    }
}

TEST_F(ActorVoicesTest, PlaysRandomLineAndFirstSoundOfObject) {
    ActorSoundCtrl& voice = EnterWithVoice();
    std::vector<int32_t> lines;
    voice.PlayRandomSound2D(lines, /*pools=*/{kAlarm}, /*isBreak=*/true);
    SceneObject& model = *LocalPlayer().renderTransformComponent()->actorModel;
    auto& called = model.AddComponent<animationAudio>();
    called.triggerType = animationAudio::TriggerType::UserCall;
    called.audioIdList = {kPick, kBlast};
    PlaySoundByUserCall(&model);
    EXPECT_THAT(Playing(), ElementsAre("Alarm", "Pick"));
}

TEST_F(ActorVoicesTest, StreaksDeathsAndRespawnsAreHeard) {
    constexpr int32_t kRevives = 1, kDies = 2, kStreak = 173;
    ASSERT_TRUE(EnterBattle());
    for (const auto& [action, clip] : {std::pair(kStreak, "Streak"), {kDies, "Fall"}, {kRevives, "Warp"}}) {
        Audio().ClearAll();
        need(LocalPlayer().GetComponent<ActionV2Component>(), "actions").Add(action);
        Play(0.1f);
        EXPECT_EQ(std::ranges::count(Playing(), clip), 1) << clip;
    }
}

}  // namespace Quillory
