#include "render/audio/AudioManager.h"

#include "assets/pools/AssetPoolManager.h"
#include "assets/testing/TableTest.h"
#include "core/managers/SimpleMgrContainer.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/files/Preferences.h"
#include "engine/render/Camera.h"
#include "engine/sound/AudioListener.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/ProfileManager.h"
#include "render/RenderServices.h"
#include "render/audio/MusicController.h"
#include "render/audio/TemplateSounds.h"

namespace Quillory {

using namespace PbProtocol;
using ::testing::ElementsAre;

/// All clips last one second. Each sound belongs to a group, which limits how many of its sounds can play at the same
/// time: 40 in group 1, 2 in group 2, and none in group 3.
class AudioManagerTest : public TableTest {
protected:
    /// Sounds. `kMuted` is in group 3, `kNowhere` in a group that doesn't exist, and `kLost` has no clip.
    enum : int32_t { kClick = 1, kShot, kMuted, kNowhere, kLost, kMusic, kWind };
    /// Volume of the music according to the game's configuration.
    static constexpr float kMusicVolume = 0.8f;
    /// This many sounds can play at once.
    static constexpr uint32_t kMaxSounds = 32;

    AudioManagerTest() {
        const auto row = [](int32_t id, int32_t group, const char* name) {
            return MusicInfoData{.tblId = id, .hierarchy = group, .name = name, .BaseVolume = 50, .limit_dis = 20};
        };
        AddTable(MusicInfo{.infos = {row(kClick, 1, "Click"), row(kShot, 2, "Shot"), row(kMuted, 3, "Click"),
                                     row(kNowhere, 4, "Click"), row(kLost, 1, "Lost"), row(kMusic, 1, "Music"),
                                     row(kWind, 1, "Wind")}});
        AddTable(SoundbusInfos{.infos = {{.tblId = 1, .bus_volume = 1, .bus_polyphony = 40},
                                         {.tblId = 2, .bus_volume = 1, .bus_polyphony = 2},
                                         {.tblId = 3, .bus_volume = 1}}});
        AddTable(GameConfig{.infos = {{.tblId = 1, .name = "Music_volume", .valueInt = 80}}});
        const AudioClip::Header second{1};
        content.Bundle("sounds.vessand");
        for (const std::string name : {"Click", "Shot", "Music", "Wind"})
            content.Add("Audio/" + name, "audio", std::string(reinterpret_cast<const char*>(&second), sizeof second));
    }

    void Open() {
        StartContent();
        auto& managers = SceneObject::Create("Managers").AddComponent<SimpleMgrContainer>();
        managers.RegisterManager<ProfileManager>("global");
        managers.RegisterManager<AssetPoolManager>("global");
        ASSERT_TRUE(managers.Init());
        Make(R"({"tag": "MainCamera", "Camera": {}, "AudioListener": {}})");
        Manager::RegisterManager<AudioManager>("sound");
        Manager::Init("sound");
        audio = AudioManager::sharedInstance();
        EXPECT_EQ(audio->Play2DVoiceByClipID(kClick), 0u);
        RunFrames(1);
    }
    /// Simulates loading the battle scene of the given mode.
    void EnterBattle(int32_t modeId) {
        scene.scene_music = kWind;
        mode.tblId = modeId;
        mode.musicID.Make().values = {kMusic};
        Runtime::State<RenderServices>().scene = [this] { return &scene; };
        Runtime::State<RenderServices>().mode = [this] { return &mode; };
        audio->SceneLoadad();
    }
    static SceneObject& Make(std::string_view json) { return ObjectTemplate::Parse(json, "test")->Instantiate(); }
    /// Adds a component that plays the sounds 1 and 2.
    static animationAudio& AddAnimationSounds() {
        return *Make(R"({"components": [{"class": "animationAudio", "audioIdList": [1, 2]}]})")
                    .GetComponent<animationAudio>();
    }
    /// Returns the number of sounds that can be heard, including the music.
    static size_t AudibleCount() { return Voice::All().size(); }

    AudioManager* audio = nullptr;
    SceneInfosData scene;
    GameModeInfosData mode;
};

TEST_F(AudioManagerTest, SoundsEndAfterTheirLengthAndMakeRoom) {
    Open();
    // Tags are numbered from 1. The tag 0 means that a sound wasn't played.
    for (uint32_t tag = 1; tag <= kMaxSounds; ++tag) EXPECT_EQ(audio->Play2DVoiceByClipID(kClick), tag);
    EXPECT_EQ(audio->Play2DVoiceByClipID(kShot), 0u) << "should have no room";
    EXPECT_EQ(audio->PlaySoundByClipID(kShot, {}), 0u) << "should have no room";
    EXPECT_FLOAT_EQ(audio->FindAudioByTag(7)->Volume(), 0.5f) << "should be the base volume from the table";

    // The sounds last 30 frames. The pause doesn't count.
    audio->PauseAll();
    RunFrames(60);
    audio->ResumeAll();
    RunFrames(28);
    EXPECT_EQ(audio->LiveCount(), kMaxSounds);
    RunFrames(4);
    EXPECT_EQ(audio->LiveCount(), 0u);
    EXPECT_EQ(AudibleCount(), 0u);
    EXPECT_EQ(audio->Play2DVoiceByClipID(kClick), kMaxSounds + 1);
    EXPECT_EQ(audio->GetClipLength(kShot), 1);
}

TEST_F(AudioManagerTest, FullGroupReplacesSoundFor2DAndRejects3D) {
    Open();
    // Two shots fill their group. A third one in 2D replaces the first, even though that one would repeat forever.
    const uint32_t first = audio->Play2DVoiceByClipID(kShot, /*bSingle=*/false, /*isLoop=*/true);
    const uint32_t second = audio->Play2DVoiceByClipID(kShot);
    EXPECT_EQ(audio->PlaySoundByClipID(kShot, {}), 0u);
    EXPECT_NE(audio->Play2DVoiceByClipID(kShot), 0u);
    EXPECT_FALSE(audio->FindAudioByTag(first));
    EXPECT_TRUE(audio->FindAudioByTag(second));
    RunFrames(35);
    EXPECT_EQ(AudibleCount(), 0u) << "all shots should have ended after a second";
}

TEST_F(AudioManagerTest, SoundsWithoutRoomInGroupAreNeverPlayed) {
    Open();
    // 0 and -1 mean that there is no sound.
    for (const int32_t id : {int32_t(kMuted), int32_t(kNowhere), 0, -1}) {
        EXPECT_EQ(audio->Play2DVoiceByClipID(id), 0u) << id;
        EXPECT_EQ(audio->PlaySoundByClipID(id, {}), 0u) << id;
    }
    EXPECT_EQ(AudibleCount(), 0u);
}

TEST_F(AudioManagerTest, MissingSoundIsReportedOnce) {
    Open();
    TakeWarnings();
    constexpr int32_t kUnknown = 99;
    for (const int32_t id : {int32_t(kLost), kUnknown}) {
        EXPECT_EQ(audio->Play2DVoiceByClipID(id), 0u);
        EXPECT_EQ(audio->PlaySoundByClipID(id, {}), 0u);
        EXPECT_EQ(audio->PlayMusicByClipID(id), 0u);
        EXPECT_EQ(TakeErrors().size() + TakeWarnings().size(), 1u) << id;
    }
    EXPECT_EQ(AudibleCount(), 0u);
}

TEST_F(AudioManagerTest, PositionedSoundsRespectRangeAndGroupForOthers) {
    Open();
    EXPECT_EQ(audio->PlaySoundByClipID(kShot, {0, 0, 20.5f}), 0u);
    EXPECT_EQ(audio->FindAudioByTag(audio->PlaySoundByClipID(kShot, {0, 0, 20}))->group, 2);
    const SoundInstance& other = *audio->FindAudioByTag(audio->PlaySoundByClipID(kShot, {}, false, true));
    EXPECT_TRUE(other.group == 1 && other.GetSound()->name == "Shot_other");
}

TEST_F(AudioManagerTest, PositionedSoundFadesWithDistanceAfterBeingPlayedWithoutPosition) {
    Open();
    audio->Play2DVoiceByClipID(kClick);
    constexpr float kMaxDistance = 20;
    audio->PlaySoundByClipID(kClick, {0, 0, 15}, /*loop=*/false, /*byOther=*/false, kMaxDistance);
    EXPECT_LT(Voice::All().back()->Gain(), Voice::All().front()->Gain());
}

TEST_F(AudioManagerTest, OthersSoundLikePlayerAgainstMonsters) {
    Open();
    EnterBattle(EGameModeType_PVE);
    EXPECT_EQ(audio->FindAudioByTag(audio->PlaySoundByClipID(kShot, {}, false, true))->GetSound()->name, "Shot");
}

TEST_F(AudioManagerTest, LobbySoundsSurviveEndOfBattleAmbience) {
    Open();
    EnterBattle(EGameModeType_KillEvent);
    // Both clips last one second, but are repeated.
    RunFrames(45);
    EXPECT_TRUE(audio->Player().IsPlaying());
    EXPECT_EQ(AudibleCount(), 2u) << "should play the mode's music and the scene's wind";
    audio->ClearAll();
    EXPECT_EQ(AudibleCount(), 0u);

    // The tags start again, so the sound of the lobby has the tag that the wind had. Stopping the wind must not stop
    // it.
    const uint32_t lobby = audio->Play2DVoiceByClipID(kClick, /*bSingle=*/false, /*isLoop=*/true);
    EXPECT_EQ(lobby, 1u);
    audio->StopMusic(/*isStopSceneMusic=*/true);
    // When a battle ends, its pooled objects are destroyed. This mustn't stop the sound either.
    AssetPoolManager::Instance()->ReleaseMemory();
    RunFrames(45);
    EXPECT_TRUE(audio->FindAudioByTag(lobby));
    EXPECT_EQ(AudibleCount(), 1u);
}

TEST_F(AudioManagerTest, MusicFadesWithWindowAndComesBack) {
    Open();
    audio->PlayMusicByClipID(kMusic);
    SceneObject& window = Make(R"({"MusicController": {"ControllerRules": [
        {"triggerType": 1, "Volume": 0.25, "duration": 0.5}, {"triggerType": 1, "Volume": -1},
        {"triggerType": 2, "Volume": 1, "duration": 0.5}]}})");

    // When the window is shown (trigger type 1), the music fades to a quarter of its volume within half a second, or 15
    // frames. When it is hidden (2), the music fades back. The rule with a negative volume is ignored.
    RunFrames(6);
    EXPECT_GT(audio->Player().Volume(), 0.25f);
    EXPECT_LT(audio->Player().Volume(), 0.75f);
    RunFrames(12);
    EXPECT_FLOAT_EQ(audio->Player().Volume(), 0.25f * kMusicVolume);
    window.SetActive(false);
    RunFrames(18);
    EXPECT_FLOAT_EQ(audio->Player().Volume(), kMusicVolume);
}

TEST_F(AudioManagerTest, PauseSwapsMusicAndSoundVolume) {
    // The player has turned off sounds, but not music.
    Preferences::SetFloat(AudioManager::kSoundVolumeKey, 0);
    Open();
    audio->PlayMusicByClipID(kMusic);
    audio->ChangePause();
    EXPECT_EQ(audio->Player().Volume(), 0);
    EXPECT_EQ(audio->SoundVolume(), 1);
    audio->ChangePause();
    EXPECT_EQ(audio->MusicVolume(), kMusicVolume);
    EXPECT_EQ(audio->SoundVolume(), 0);
}

TEST_F(AudioManagerTest, MusicCanPlayFasterAndStop) {
    Open();
    audio->PlayMusicByClipID(kMusic);
    audio->ChangeBgmSpeed(1.5f);
    EXPECT_EQ(audio->Player().GetVoice().Pitch(), 1.5f);
    audio->StopAll();
    EXPECT_EQ(AudibleCount(), 0u);
}

TEST_F(AudioManagerTest, TemplatePlaysItsSoundsWhenEnabled) {
    Open();
    animationAudio& sounds = AddAnimationSounds();
    EXPECT_EQ(AudibleCount(), 2u);
    // By default, these calls do nothing.
    sounds.OnPlayAnimation(0);
    sounds.OnUserCall();
    EXPECT_EQ(AudibleCount(), 2u);
}

TEST_F(AudioManagerTest, AnimationPlaysSoundByIndex) {
    Open();
    animationAudio& sounds = AddAnimationSounds();
    audio->StopAll();
    sounds.triggerType = animationAudio::TriggerType::Animation;
    sounds.OnPlayAnimation(1);
    EXPECT_EQ(AudibleCount(), 1u);
    sounds.OnPlayAnimation(2);
    EXPECT_THAT(TakeErrors(), ElementsAre("_playAnimationByIndex error playIndex:2 audioIdListcnt:2"));
}

TEST_F(AudioManagerTest, SecondClickReplacesSoundOfFirst) {
    Open();
    auto& button = *Make(R"({"AudioInfo": {"m_audioId": 1}})").GetComponent<AudioInfo>();
    button.PlayClickAudio();
    button.PlayClickAudio();
    EXPECT_EQ(AudibleCount(), 1u);
}

}  // namespace Quillory
