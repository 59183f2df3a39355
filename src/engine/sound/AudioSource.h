#pragma once

#include "engine/content/AssetRef.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/Voice.h"

namespace Quillory {

/// Plays clips at the position of its object. Disabling it stops all sounds.
class AudioSource final : public Component {
public:
    AssetRef<AudioClip> clip;
    /// Whether to play `clip` each time the source is enabled.
    bool playOnAwake = false;

    /// Plays `clip` from the start. Nothing can be played while the source is disabled.
    void Play();
    /// Plays a clip without stopping the clips that are already playing. `volume` is multiplied by the volume of the
    /// source.
    void PlayOneShot(std::shared_ptr<const AudioClip> shot, float volume = 1);
    /// Stops all clips, including those started by `PlayOneShot`.
    void Stop();

    void SetVolume(float volume);
    void SetLoop(bool loop);

    void OnFieldsWritten() override;

    FIELDS(AudioSource, clip, playOnAwake, mVolume, mPitch, mLoop, mSpatial)
    METHODS(AudioSource, Play, Stop)

protected:
    void OnEnable() override;
    void OnDisable() override { Stop(); }

private:
    struct Shot {
        Voice voice;
        float volume = 1;
    };

    void ApplySettings(Voice& voice, float volume);

    float mVolume = 1;
    float mPitch = 1;
    bool mLoop = false;
    Spatial mSpatial;
    Voice mVoice;
    /// Sounds started by `PlayOneShot`. Finished ones are reused.
    std::vector<std::unique_ptr<Shot>> mShots;
};

}  // namespace Quillory
