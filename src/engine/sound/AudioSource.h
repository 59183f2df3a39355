#pragma once

#include "engine/content/AssetRef.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/Voice.h"

namespace Quillory {

/// Plays clips from its object's place. It falls silent when it is switched off.
class AudioSource final : public Component {
public:
    AssetRef<AudioClip> clip;
    /// Whenever it is switched on.
    bool playOnAwake = false;

    /// `clip` from its start. Nothing plays while the source is switched off.
    void Play();
    /// Beside whatever else it plays; its volume is multiplied.
    void PlayOneShot(std::shared_ptr<const AudioClip> shot, float volume = 1);
    /// Stops the one-shots too.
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

    void Tune(Voice& voice, float volume);

    float mVolume = 1;
    float mPitch = 1;
    bool mLoop = false;
    Spatial mSpatial;
    Voice mVoice;
    /// Those that have ended are used again.
    std::vector<std::unique_ptr<Shot>> mShots;
};

}  // namespace Quillory
