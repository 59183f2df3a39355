#pragma once

#include <deque>

#include "engine/sound/Voice.h"

namespace Quillory {

class SoundBank;

/// A group of sounds with a common volume and a limit on simultaneous sounds.
struct SoundBus {
    std::string name;
    /// A change doesn't affect a sound that is already playing until `SoundInstance::SetVolume` is called.
    float volume = 1;
    /// Maximum number of simultaneous sounds; 0 or less for no limit.
    int32_t polyphony = 0;
    /// Whether a new sound on a full bus replaces the oldest one. Otherwise, the new sound is rejected.
    bool stealing = true;
};

/// A named clip, and how to play it.
struct Sound {
    std::string name;
    std::shared_ptr<const AudioClip> clip;
    SoundBus* bus = nullptr;
    Spatial spatial;
};

/// Plays one sound. Taken from a bank with `Grab`, and returned with `Release`.
class SoundInstance {
public:
    /// Plays a 2D sound, which is equally loud everywhere. Returns false if the bus rejects the sound, or if it has no
    /// clip.
    bool Play(float volume);
    bool PlayAt(const Vector3& position, float volume);
    void MoveTo(const Vector3& position) { mVoice.fixedPosition = position; }
    void Stop() { mVoice.Stop(); }
    void Pause() { mVoice.Pause(); }
    void Resume() { mVoice.Resume(); }
    /// Returns whether the sound is playing or paused.
    bool IsPlaying() const { return mVoice.IsPlaying(); }

    bool Looped() const { return mVoice.Looped(); }
    void SetLooped(bool looped) { mVoice.SetLooped(looped); }
    float Volume() const { return mVolume; }
    void SetVolume(float volume);

    /// Returns null after `Release`.
    const Sound* GetSound() const { return mSound.get(); }
    const Voice& GetVoice() const { return mVoice; }

    // For use by the code that holds the instance; the bank ignores these values. `Grab` sets all three to 0.
    int32_t group = 0;
    uint32_t tag = 0;
    int32_t clipId = 0;

private:
    friend class SoundBank;

    SoundBank* mBank = nullptr;
    std::shared_ptr<const Sound> mSound;
    Voice mVoice;
    float mVolume = 1;
};

/// Sounds and buses by name, with a pool of instances. Buses and instances exist until the bank is destroyed.
class SoundBank {
public:
    static constexpr size_t kMaxInstances = 256;

    SoundBank() = default;
    SoundBank(const SoundBank&) = delete;

    /// Replaces the bus with the same name, if there is one.
    SoundBus& AddBus(SoundBus bus);
    SoundBus* FindBus(std::string_view name);
    SoundBus& DefaultBus() { return mBuses.front(); }

    /// Uses the default bus if `bus` is null. Replaces the sound with the same name, if there is one.
    Sound& AddSound(std::string name, std::shared_ptr<const AudioClip> clip, SoundBus* bus = nullptr);
    /// Returns null if there is no such sound. The pointer is valid until the sound is removed.
    Sound* FindSound(std::string_view name) const;
    /// Removes a sound, and stops the instances that play it.
    void RemoveSound(std::string_view name);
    /// Returns all sounds, in the order in which they were added.
    const std::vector<std::shared_ptr<Sound>>& Sounds() const { return mSounds; }

    /// Returns an unused instance for playing the sound. `SoundInstance::PlayAt` or `Play` then starts it. Returns null
    /// if the sound isn't in this bank, or if all instances are in use.
    SoundInstance* Grab(const Sound* sound);
    /// Stops the instance and returns it to the pool. If it was already released, only logs an error.
    void Release(SoundInstance& instance);

private:
    friend class SoundInstance;

    /// Stops the oldest sounds on a full bus. Returns false if the bus doesn't allow this.
    bool MakeRoom(const SoundBus& bus);

    std::deque<SoundBus> mBuses{{"Default"}};
    std::vector<std::shared_ptr<Sound>> mSounds;
    std::deque<SoundInstance> mInstances;
};

}  // namespace Quillory
