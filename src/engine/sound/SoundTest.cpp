#include "engine/sound/AudioListener.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/MusicBank.h"
#include "engine/sound/SoundBank.h"
#include "engine/testing/GameTest.h"
#include "engine/time/Time.h"

namespace Quillory {

class SoundTest : public GameTest {
protected:
    static std::shared_ptr<const AudioClip> SilentClip(float seconds) {
        return std::make_shared<AudioClip>("clip", seconds);
    }
};

TEST_F(SoundTest, VoiceEndsByLengthAndPitchInUnscaledTime) {
    Time::SetTimeScale(0);
    Voice voice;
    voice.Play(SilentClip(0.5f));
    // At 30 frames per second, the clip ends with the 15th frame.
    RunFrames(14);
    EXPECT_TRUE(voice.IsPlaying());
    RunFrames(1);
    EXPECT_FALSE(voice.IsPlaying());
    voice.SetLooped(true);
    EXPECT_TRUE(Voice::All().empty());

    // The voice is still looped, so after 1.25 s it is at 0.25 s again.
    voice.Play(SilentClip(1));
    RunFrames(5, 0.25f);
    voice.Pause();
    voice.SetLooped(false);
    voice.SetPitch(2);
    RunFrames(100);
    EXPECT_NEAR(voice.Position(), 0.25f, 1e-5f);
    EXPECT_EQ(Voice::All().size(), 1u);
    voice.Resume();
    RunFrames(1, 0.25f);
    EXPECT_NEAR(voice.Position(), 0.75f, 1e-5f);
    RunFrames(1, 0.125f);
    EXPECT_FALSE(voice.IsPlaying());
}

TEST_F(SoundTest, DistanceReducesVolume) {
    SceneObject::Create("ears").AddComponent<AudioListener>().GetTransform().SetPosition({100, 0, 0});
    SoundBank bank;
    Sound& shot = bank.AddSound("shot", SilentClip(1), &bank.AddBus({"guns", 0.5f}));
    // The first values of `Spatial` are the blend, the rolloff, and the minimum and maximum distance.
    const struct {
        Spatial spatial;
        float distance, gain;
    } cases[] = {
        {{1, AudioRolloff::Linear, 2, 10}, 1, 1},          {{1, AudioRolloff::Linear, 2, 10}, 8, 0.25f},
        {{1, AudioRolloff::Linear, 5, 5}, 6, 0},           {{1, AudioRolloff::Logarithmic, 2, 10}, 8, 0.25f},
        {{1, AudioRolloff::Logarithmic, 2, 10}, 50, 0.2f}, {{1, AudioRolloff::Logarithmic, 0, FLT_MAX}, 4, 0.25f},
        {{1, AudioRolloff::Linear, 0, FLT_MAX}, 40, 1},    {{0, AudioRolloff::Linear, 2, 10}, 50, 1}};
    SoundInstance& instance = *bank.Grab(&shot);
    for (const auto& test : cases) {
        shot.spatial = test.spatial;
        instance.PlayAt({100, 0, test.distance}, 0.5f);
        // Both the bus and the call of `PlayAt` halve the volume.
        EXPECT_NEAR(instance.GetVoice().Gain(), test.gain / 4, 1e-5f) << test.distance;
    }
}

TEST_F(SoundTest, FullBusStealsItsOldestVoice) {
    SoundBank bank;
    SoundBus& bus = bank.AddBus({"steps", 1, 2});
    const Sound *step = &bank.AddSound("step", SilentClip(1), &bus), *other = &bank.AddSound("other", SilentClip(1));
    SoundInstance *outside = bank.Grab(other), *a = bank.Grab(step), *b = bank.Grab(step), *c = bank.Grab(step);
    for (SoundInstance* instance : {outside, b, a, c}) EXPECT_TRUE(instance->Play(1));
    EXPECT_TRUE(outside->IsPlaying() && a->IsPlaying() && c->IsPlaying());
    EXPECT_FALSE(b->IsPlaying());
    bus.stealing = false;
    EXPECT_FALSE(b->Play(1));
    bank.RemoveSound("step");
    EXPECT_EQ(Voice::All().size(), 1u);
}

TEST_F(SoundTest, ReusedInstancesAreReset) {
    SoundBank bank;
    const Sound* sound = &bank.AddSound("hum", SilentClip(1));
    SoundInstance* first = bank.Grab(sound);
    first->SetLooped(true);
    first->tag = 7;
    first->Play(1);
    for (size_t i = 1; i < SoundBank::kMaxInstances; ++i) ASSERT_TRUE(bank.Grab(sound));
    EXPECT_FALSE(bank.Grab(sound));
    bank.Release(*first);
    bank.Release(*first);
    EXPECT_EQ(TakeErrors().size(), 1u);
    EXPECT_FALSE(first->Play(1));
    EXPECT_EQ(bank.Grab(sound), first);
    EXPECT_FALSE(first->Looped() || first->tag || first->IsPlaying());
}

TEST_F(SoundTest, MusicPlaysTracksInOrder) {
    MusicBank bank;
    Playlist& list = *bank.GetPlaylist(bank.AddPlaylist("BGM"));
    const int32_t id = bank.AddPlayer("LocalPlayer");
    MusicPlayer& player = *bank.GetPlayer(id);
    list.tracks = {{SilentClip(0.5f), 0.5f}, {SilentClip(1)}};
    player.SetPlaylist(&list);
    player.SetVolume(0.5f);
    player.Play();
    EXPECT_EQ(player.GetVoice().Gain(), 0.25f) << "the volumes of the track and the player must be multiplied";

    // The first track ends after 0.5 s. The second one is paused, and then played three times as fast.
    RunFrames(3, 0.25f);
    player.Pause();
    RunFrames(9, 0.25f);
    player.Play();
    EXPECT_EQ(player.GetVoice().Clip(), list.tracks[1].clip);
    list.tracks[1].pitch = 3;
    bank.ChangeSpeed(id);
    RunFrames(1, 0.25f);
    EXPECT_FALSE(player.IsPlaying());

    list.tracks.pop_back();
    player.SetLoop(true);
    player.Play();
    const uint64_t serial = player.GetVoice().Serial();
    RunFrames(100);
    EXPECT_EQ(player.GetVoice().Serial(), serial) << "a single track must loop without being started again";
    list.tracks.clear();
    RunFrames(100);
    EXPECT_FALSE(player.IsPlaying());
    bank.ChangeSpeed(id + 1);
    EXPECT_EQ(TakeWarnings().size(), 1u);
}

TEST_F(SoundTest, SourceFollowsItsObjectAndStopsWithIt) {
    SceneObject& radio = SceneObject::Create("radio");
    auto& source = radio.AddComponent<AudioSource>();
    source.clip = SilentClip(0.1f);
    source.SetLoop(true);
    source.Play();
    source.PlayOneShot(SilentClip(0.1f), 0.5f);
    source.SetVolume(0.5f);
    radio.GetTransform().SetPosition({1, 2, 3});
    ASSERT_EQ(Voice::All().size(), 2u);
    EXPECT_EQ(Voice::All()[1]->Gain(), 0.25f);
    EXPECT_EQ(Voice::All()[1]->WorldPosition().z, 3);
    RunFrames(10);
    EXPECT_EQ(Voice::All().size(), 1u);
    radio.DestroyImmediate();
    EXPECT_TRUE(Voice::All().empty());
}

}  // namespace Quillory
