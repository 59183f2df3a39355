#pragma once

#include <span>

#include "engine/content/EnumNames.h"

namespace Quillory {

class AudioClip;

enum class AudioRolloff { Logarithmic, Linear };
ENUM_NAMES(AudioRolloff, "logarithmic", "linear")

/// How a sound stands in space.
struct Spatial {
    /// 0 is heard alike everywhere, 1 comes from its place.
    float blend = 0;
    AudioRolloff rolloff = AudioRolloff::Logarithmic;
    /// Up to here it has its full volume.
    float minDistance = 1;
    /// Linear: silent from here on. Logarithmic: no quieter from here on.
    float maxDistance = 500;
    float dopplerLevel = 0;

    FIELDS(Spatial, blend, rolloff, minDistance, maxDistance, dopplerLevel)

    /// What the distance leaves of the volume, 0 to 1.
    float GainAt(float distance) const;
};

/// One clip on its way from start to end, by its length and pitch in unscaled time, whether or not anybody hears it.
/// The sound output looks at `All` once a frame and follows.
class Voice {
public:
    Voice() = default;
    Voice(const Voice&) = delete;
    ~Voice();

    /// From the start. Without a clip it stops.
    void Play(std::shared_ptr<const AudioClip> clip);
    void Stop();
    void Pause();
    void Resume();

    /// A paused one counts as playing.
    bool IsPlaying() const;
    bool Paused() const { return mPaused; }
    const std::shared_ptr<const AudioClip>& Clip() const { return mClip; }
    /// Differs for each `Play` of each voice, and grows.
    uint64_t Serial() const { return mSerial; }

    /// Seconds into the clip.
    float Position() const;
    /// Counts as a new play.
    void SetPosition(float seconds);
    float Pitch() const { return mPitch; }
    /// The speed too; 0 to 16.
    void SetPitch(float pitch);
    bool Looped() const { return mLooped; }
    void SetLooped(bool looped);

    /// In the world: that of `follow` while it exists, else `place`.
    Vector3 Place() const;
    /// The volume at the listener, 0 to 1, with the distance in it.
    float Gain() const;

    /// Those that play, oldest first; valid until the next call on a voice.
    static std::span<Voice* const> All();
    /// The player's volume for all sounds `ofScene`.
    static void SetSceneVolume(float volume);

    float volume = 1;
    /// Played by something in the scene, and not by whoever minds the player's volumes himself.
    bool ofScene = false;
    Spatial spatial;
    Vector3 place;
    Ref<Transform> follow;

private:
    /// Seconds of the clip that have gone by, laps included.
    double Played() const;
    /// Counts from now on, for a change of speed or loop.
    void Anchor();

    std::shared_ptr<const AudioClip> mClip;
    uint64_t mSerial = 0;
    double mAnchorTime = 0;
    double mAnchorPosition = 0;
    float mPitch = 1;
    bool mLooped = false;
    bool mPaused = false;
};

}  // namespace Quillory
