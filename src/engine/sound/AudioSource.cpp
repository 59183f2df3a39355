#include "engine/sound/AudioSource.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

void AudioSource::Play() {
    if (!IsActiveAndEnabled()) return;
    mVoice.Play(clip.Share());
    OnFieldsWritten();
}

void AudioSource::PlayOneShot(std::shared_ptr<const AudioClip> shot, float volume) {
    if (!shot || !IsActiveAndEnabled()) return;
    const auto idle = std::ranges::find_if(mShots, [](const auto& candidate) { return !candidate->voice.IsPlaying(); });
    Shot& used = idle == mShots.end() ? *mShots.emplace_back(std::make_unique<Shot>()) : **idle;
    used.volume = volume;
    used.voice.Play(std::move(shot));
    ApplySettings(used.voice, volume);
}

void AudioSource::Stop() {
    mVoice.Stop();
    for (const auto& shot : mShots) shot->voice.Stop();
}

void AudioSource::SetVolume(float volume) {
    mVolume = volume;
    OnFieldsWritten();
}

void AudioSource::SetLoop(bool loop) {
    mLoop = loop;
    OnFieldsWritten();
}

void AudioSource::OnFieldsWritten() {
    ApplySettings(mVoice, 1);
    mVoice.SetLooped(mLoop);
    for (const auto& shot : mShots) ApplySettings(shot->voice, shot->volume);
}

void AudioSource::OnEnable() {
    if (playOnAwake) Play();
}

void AudioSource::ApplySettings(Voice& voice, float volume) {
    voice.volume = mVolume * volume;
    voice.usesSceneVolume = true;
    voice.spatial = mSpatial;
    voice.follow = &GetTransform();
    voice.SetPitch(mPitch);
}

REGISTER_COMPONENT(AudioSource)

}  // namespace Quillory
