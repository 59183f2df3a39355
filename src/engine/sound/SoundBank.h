#pragma once

#include <deque>

#include "engine/sound/Voice.h"

namespace Quillory {

class SoundBank;

/// A group of sounds with one volume and a limit of voices.
struct SoundBus {
    std::string name;
    /// Read when a sound starts or gets another volume.
    float volume = 1;
    /// How many play at once; 0 or less is no limit.
    int32_t polyphony = 0;
    /// A full bus stops its oldest voice for a new one; without it, it refuses the new one.
    bool stealing = true;
};

/// A named clip with the way it is played.
struct Sound {
    std::string name;
    std::shared_ptr<const AudioClip> clip;
    SoundBus* bus = nullptr;
    Spatial spatial;
};

/// One playing of a sound, lent by its bank from `Grab` to `Release`.
class SoundInstance {
public:
    /// Heard alike everywhere. False when the bus refuses it or the sound has no clip.
    bool Play(float volume);
    bool PlayAt(const Vector3& place, float volume);
    void MoveTo(const Vector3& place) { mVoice.place = place; }
    void Stop() { mVoice.Stop(); }
    void Pause() { mVoice.Pause(); }
    void Resume() { mVoice.Resume(); }
    /// A paused one counts as playing.
    bool IsPlaying() const { return mVoice.IsPlaying(); }

    bool Looped() const { return mVoice.Looped(); }
    void SetLooped(bool looped) { mVoice.SetLooped(looped); }
    float Volume() const { return mVolume; }
    void SetVolume(float volume);

    /// None once it is released.
    const Sound* GetSound() const { return mSound.get(); }
    const Voice& GetVoice() const { return mVoice; }

    // For whoever has grabbed it; 0 at first.
    int32_t level = 0;
    uint32_t tag = 0;
    int32_t clipId = 0;

private:
    friend class SoundBank;

    SoundBank* mBank = nullptr;
    std::shared_ptr<const Sound> mSound;
    Voice mVoice;
    float mVolume = 1;
};

/// Sounds and buses by name, and the pool of their instances. All that it hands out lasts as long as the bank.
class SoundBank {
public:
    static constexpr size_t kMostInstances = 256;

    SoundBank() = default;
    SoundBank(const SoundBank&) = delete;

    /// A bus of the same name is replaced.
    SoundBus& AddBus(SoundBus bus);
    SoundBus* FindBus(std::string_view name);
    SoundBus& DefaultBus() { return mBuses.front(); }

    /// Without a bus it is on the default one. A sound of the same name is removed.
    Sound& AddSound(std::string name, std::shared_ptr<const AudioClip> clip, SoundBus* bus = nullptr);
    /// Valid until the sound is removed.
    Sound* FindSound(std::string_view name) const;
    /// Stops its instances.
    void RemoveSound(std::string_view name);
    /// In the order in which they were added.
    const std::vector<std::shared_ptr<Sound>>& Sounds() const { return mSounds; }

    /// None for a sound that is not in this bank, or when all instances are lent.
    SoundInstance* Grab(const Sound* sound);
    /// Stops it. A second release is refused with an error line.
    void Release(SoundInstance& instance);

private:
    friend class SoundInstance;

    bool MakeRoom(const SoundBus& bus);

    std::deque<SoundBus> mBuses{{"Default"}};
    std::vector<std::shared_ptr<Sound>> mSounds;
    std::deque<SoundInstance> mInstances;
};

}  // namespace Quillory
