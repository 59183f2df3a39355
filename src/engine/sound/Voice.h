#pragma once

#include <span>

#include "engine/content/EnumNames.h"

namespace Quillory {

class AudioClip;

enum class AudioRolloff { Logarithmic, Linear };
ENUM_NAMES(AudioRolloff, "logarithmic", "linear")

/// 3D settings: how a sound depends on the listener's position.
struct Spatial {
    /// 0 for a 2D sound, which is equally loud everywhere; 1 for a 3D sound.
    float blend = 0;
    AudioRolloff rolloff = AudioRolloff::Logarithmic;
    /// Up to this distance, the sound plays at full volume.
    float minDistance = 1;
    /// Distance beyond which the sound doesn't become any quieter. With linear rolloff, it is silent from there on.
    float maxDistance = 500;
    float dopplerLevel = 0;

    FIELDS(Spatial, blend, rolloff, minDistance, maxDistance, dopplerLevel)

    /// Returns the factor, from 0 to 1, for the volume at the given distance from the listener.
    float GainAt(float distance) const;
};

/// A clip that is playing. Its playback position is calculated from unscaled time, so it advances even without an audio
/// device. The sound output reads `All` once per frame.
class Voice {
public:
    Voice() = default;
    Voice(const Voice&) = delete;
    ~Voice();

    /// Plays a clip from the start. If the clip is null, only stops the previous one.
    void Play(std::shared_ptr<const AudioClip> clip);
    void Stop();
    void Pause();
    void Resume();

    /// Returns whether the clip is playing or paused.
    bool IsPlaying() const;
    bool Paused() const { return mPaused; }
    const std::shared_ptr<const AudioClip>& Clip() const { return mClip; }
    /// Returns a unique number for the current playback. Later playbacks, of any voice, have higher numbers.
    uint64_t Serial() const { return mSerial; }

    /// Returns the playback position, in seconds.
    float Position() const;
    /// Sets the playback position, in seconds. Also changes `Serial`, so that the sound output starts again from the
    /// new position.
    void SetPosition(float seconds);
    float Pitch() const { return mPitch; }
    /// Sets the pitch, and with it the playback speed. 1 is the original pitch. Clamped to the range from 0 to 16.
    void SetPitch(float pitch);
    bool Looped() const { return mLooped; }
    void SetLooped(bool looped);

    /// Returns the position of the sound in world space: the position of `follow` if that exists, otherwise
    /// `fixedPosition`.
    Vector3 WorldPosition() const;
    /// Volume at the listener, from 0 to 1, including the effect of distance.
    float Gain() const;

    /// Returns the voices that are playing, oldest first. Valid until the next call on any voice.
    static std::span<Voice* const> All();
    /// Sets the volume that the player has chosen in the settings. It applies to all voices with `usesSceneVolume`.
    static void SetSceneVolume(float volume);

    float volume = 1;
    /// Whether the volume from `SetSceneVolume` applies. False if the code that plays the sound already includes the
    /// player's volume setting.
    bool usesSceneVolume = false;
    Spatial spatial;
    Vector3 fixedPosition;
    Ref<Transform> follow;

private:
    /// Seconds of the clip played so far, including repetitions.
    double Played() const;
    /// Stores the current position. Call this before changing the speed or the looping, so that the change doesn't
    /// affect the time already played.
    void StorePosition();

    std::shared_ptr<const AudioClip> mClip;
    uint64_t mSerial = 0;
    /// Position in the clip at the time `mStoredTime`, in seconds. The current position is calculated from both.
    double mStoredPosition = 0;
    double mStoredTime = 0;
    float mPitch = 1;
    bool mLooped = false;
    bool mPaused = false;
};

}  // namespace Quillory
