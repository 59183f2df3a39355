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
    /// Runs frames of a quarter of a second.
    void RunSeconds(float seconds) { RunFrames(static_cast<int>(seconds * 4), 0.25f); }
};

TEST_F(SoundTest, VoiceEndsByLengthAndPitchInUnscaledTime) {
    Time::SetTimeScale(0);
    Voice voice;
    voice.Play(SilentClip(0.5f));
    // There are 30 frames per second. The last frame of the clip must end it, in spite of rounding errors.
    constexpr int kFrames = 15;
    RunFrames(kFrames - 1);
    EXPECT_TRUE(voice.IsPlaying());
    RunFrames(1);
    EXPECT_FALSE(voice.IsPlaying());
    voice.SetLooped(true);
    EXPECT_TRUE(Voice::All().empty());

    // The voice is still looped, so after 1.25 s it is at 0.25 s again. It stays there during a pause.
    voice.Play(SilentClip(1));
    RunSeconds(1.25f);
    voice.Pause();
    voice.SetLooped(false);
    voice.SetPitch(2);
    RunFrames(100);
    EXPECT_NEAR(voice.Position(), 0.25f, 1e-5f);
    EXPECT_EQ(Voice::All().size(), 1u);

    // With a pitch of 2, it plays twice as fast.
    voice.Resume();
    RunSeconds(0.25f);
    EXPECT_NEAR(voice.Position(), 0.25f + 2 * 0.25f, 1e-5f);
    RunFrames(1, 0.125f);
    EXPECT_FALSE(voice.IsPlaying());
}

class SoundDistanceTest : public SoundTest {
protected:
    SoundDistanceTest() {
        SceneObject::Create("ears").AddComponent<AudioListener>().GetTransform().SetPosition({100, 0, 0});
    }
    /// Plays a sound at this distance from the listener. Returns the factor by which the distance reduces its volume.
    float GainAt(float distance, const Spatial& spatial) {
        shot.spatial = spatial;
        instance.PlayAt({100, 0, distance}, 0.5f);
        // Both the bus and the call of `PlayAt` halve the volume.
        return instance.GetVoice().Gain() / (0.5f * 0.5f);
    }

    static constexpr float k2D = 0, k3D = 1, kTolerance = 1e-5f;
    SoundBank bank;
    Sound& shot = bank.AddSound("shot", SilentClip(1), &bank.AddBus({"guns", 0.5f}));
    SoundInstance& instance = *bank.Grab(&shot);
};

TEST_F(SoundDistanceTest, LinearVolumeFallsEvenlyFromMinimumToMaximumDistance) {
    Spatial spatial{.blend = k3D, .rolloff = AudioRolloff::Linear, .minDistance = 2, .maxDistance = 10};
    EXPECT_NEAR(GainAt(1, spatial), 1, kTolerance);
    EXPECT_NEAR(GainAt(8, spatial), 0.25f, kTolerance);
    spatial.minDistance = spatial.maxDistance = 5;
    EXPECT_NEAR(GainAt(6, spatial), 0, kTolerance);
    spatial.minDistance = 0;
    spatial.maxDistance = FLT_MAX;
    EXPECT_NEAR(GainAt(40, spatial), 1, kTolerance);
}

TEST_F(SoundDistanceTest, LogarithmicVolumeIsMinimumDistanceDividedByDistance) {
    Spatial spatial{.blend = k3D, .rolloff = AudioRolloff::Logarithmic, .minDistance = 2, .maxDistance = 10};
    EXPECT_NEAR(GainAt(8, spatial), 2.0f / 8, kTolerance);
    EXPECT_NEAR(GainAt(50, spatial), 2.0f / 10, kTolerance) << "should stay the same beyond the maximum distance";
    spatial.minDistance = 0;
    spatial.maxDistance = FLT_MAX;
    EXPECT_NEAR(GainAt(4, spatial), 1.0f / 4, kTolerance) << "without a minimum distance, 1 m should be used";
}

TEST_F(SoundDistanceTest, DistanceDoesntMatterFor2DSounds) {
    const Spatial spatial{.blend = k2D, .rolloff = AudioRolloff::Linear, .minDistance = 2, .maxDistance = 10};
    EXPECT_NEAR(GainAt(50, spatial), 1, kTolerance);
}

TEST_F(SoundTest, FullBusStealsItsOldestVoice) {
    SoundBank bank;
    SoundBus& bus = bank.AddBus({.name = "steps", .polyphony = 2});
    const Sound *step = &bank.AddSound("step", SilentClip(1), &bus), *other = &bank.AddSound("other", SilentClip(1));
    SoundInstance *outside = bank.Grab(other), *a = bank.Grab(step), *b = bank.Grab(step), *c = bank.Grab(step);
    // "outside" isn't on this bus. "b" is the oldest of the other three.
    for (SoundInstance* instance : {outside, b, a, c}) EXPECT_TRUE(instance->Play(1));
    EXPECT_TRUE(outside->IsPlaying() && a->IsPlaying() && c->IsPlaying());
    EXPECT_FALSE(b->IsPlaying()) << "the bus only allows two sounds at the same time";
    bus.stealing = false;
    EXPECT_FALSE(b->Play(1)) << "must not replace another sound now";
    bank.RemoveSound("step");
    EXPECT_EQ(Voice::All().size(), 1u) << "only \"outside\" must still play";
}

TEST_F(SoundTest, ReusedInstancesAreReset) {
    SoundBank bank;
    const Sound* sound = &bank.AddSound("hum", SilentClip(1));
    SoundInstance* first = bank.Grab(sound);
    first->SetLooped(true);
    first->tag = 7;
    first->Play(1);
    // Use all other instances.
    for (size_t i = 1; i < SoundBank::kMaxInstances; ++i) ASSERT_TRUE(bank.Grab(sound));
    EXPECT_FALSE(bank.Grab(sound));

    bank.Release(*first);
    bank.Release(*first);
    EXPECT_EQ(TakeErrors().size(), 1u) << "must report the second release";
    EXPECT_FALSE(first->Play(1)) << "a released instance has no sound";
    EXPECT_EQ(bank.Grab(sound), first);
    EXPECT_FALSE(first->Looped() || first->tag || first->IsPlaying());
}

class MusicTest : public SoundTest {
protected:
    /// Starts a playlist with two tracks, which take 0.5 s and 1 s.
    MusicTest() {
        list.tracks = {{SilentClip(0.5f), 0.5f}, {SilentClip(1)}};
        player.SetPlaylist(&list);
        player.SetVolume(0.5f);
        player.Play();
    }

    MusicBank bank;
    Playlist& list = *bank.GetPlaylist(bank.AddPlaylist("BGM"));
    const int32_t id = bank.AddPlayer("LocalPlayer");
    MusicPlayer& player = *bank.GetPlayer(id);
};

TEST_F(MusicTest, MultipliesVolumesOfTrackAndPlayer) {
    EXPECT_EQ(player.GetVoice().Gain(), 0.5f * 0.5f);
}

TEST_F(MusicTest, PlaysTracksInOrder) {
    // Pause the second track after 0.25 s.
    RunSeconds(0.75f);
    player.Pause();
    RunSeconds(2.25f);
    player.Play();
    EXPECT_EQ(player.GetVoice().Clip(), list.tracks[1].clip);
    // With three times the speed, the remaining 0.75 s only take 0.25 s.
    list.tracks[1].pitch = 3;
    bank.ChangeSpeed(id);
    RunSeconds(0.25f);
    EXPECT_FALSE(player.IsPlaying());
}

TEST_F(MusicTest, SingleTrackLoopsWithoutBeingStartedAgain) {
    list.tracks.pop_back();
    player.SetLoop(true);
    player.Play();
    const uint64_t serial = player.GetVoice().Serial();
    RunFrames(100);
    EXPECT_EQ(player.GetVoice().Serial(), serial);
    list.tracks.clear();
    RunFrames(100);
    EXPECT_FALSE(player.IsPlaying()) << "the list is empty";
}

TEST_F(MusicTest, WarnsAboutUnknownPlayer) {
    bank.ChangeSpeed(id + 1);
    EXPECT_EQ(TakeWarnings().size(), 1u);
}

TEST_F(SoundTest, SourceFollowsItsObjectAndStopsWithIt) {
    SceneObject& radio = SceneObject::Create("radio");
    auto& source = radio.AddComponent<AudioSource>();
    source.clip = SilentClip(0.1f);
    source.SetLoop(true);
    source.Play();
    // This adds a second voice, which isn't looped. Its own volume is multiplied with that of the source.
    source.PlayOneShot(SilentClip(0.1f), 0.5f);
    source.SetVolume(0.5f);
    radio.GetTransform().SetPosition({1, 2, 3});
    ASSERT_EQ(Voice::All().size(), 2u);
    EXPECT_EQ(Voice::All()[1]->Gain(), 0.25f);
    EXPECT_EQ(Voice::All()[1]->WorldPosition().z, 3);
    RunFrames(10);
    EXPECT_EQ(Voice::All().size(), 1u) << "only the looped clip must still play";
    radio.DestroyImmediate();
    EXPECT_TRUE(Voice::All().empty());
}

}  // namespace Quillory
