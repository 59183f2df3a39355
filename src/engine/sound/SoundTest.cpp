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

TEST_F(SoundTest, DistanceReducesVolume) {
    SceneObject::Create("ears").AddComponent<AudioListener>().GetTransform().SetPosition({100, 0, 0});
    SoundBank bank;
    Sound& shot = bank.AddSound("shot", SilentClip(1), &bank.AddBus({"guns", 0.5f}));
    constexpr float k2D = 0, k3D = 1;
    const struct {
        float blend;
        AudioRolloff rolloff;
        float minDistance, maxDistance;
        float distance, expectedGain;
    } cases[] = {
        // From the minimum to the maximum distance, the volume falls evenly to 0.
        {k3D, AudioRolloff::Linear, 2, 10, 1, 1},
        {k3D, AudioRolloff::Linear, 2, 10, 8, 0.25f},
        {k3D, AudioRolloff::Linear, 5, 5, 6, 0},
        {k3D, AudioRolloff::Linear, 0, FLT_MAX, 40, 1},
        // The volume is the minimum distance (or 1 m), divided by the distance. Beyond the maximum, it stays the same.
        {k3D, AudioRolloff::Logarithmic, 2, 10, 8, 0.25f},
        {k3D, AudioRolloff::Logarithmic, 2, 10, 50, 0.2f},
        {k3D, AudioRolloff::Logarithmic, 0, FLT_MAX, 4, 0.25f},
        {k2D, AudioRolloff::Linear, 2, 10, 50, 1},
    };
    SoundInstance& instance = *bank.Grab(&shot);
    for (const auto& test : cases) {
        shot.spatial = {.blend = test.blend,
                        .rolloff = test.rolloff,
                        .minDistance = test.minDistance,
                        .maxDistance = test.maxDistance};
        instance.PlayAt({100, 0, test.distance}, 0.5f);
        // Both the bus and the call of `PlayAt` halve the volume.
        EXPECT_NEAR(instance.GetVoice().Gain(), 0.5f * 0.5f * test.expectedGain, 1e-5f) << test.distance;
    }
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

    // The first track ends after 0.5 s. The second one takes a second. Pause it after 0.25 s.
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
