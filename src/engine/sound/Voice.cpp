#include "engine/sound/Voice.h"

#include "engine/base/Runtime.h"
#include "engine/math/Numbers.h"
#include "engine/scene/SceneObject.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/AudioListener.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

struct StartedVoices {
    /// The voices that are playing or paused, in the order in which they were started. Voices whose clip has ended stay
    /// in the list until the next call to `Voice::All`.
    std::vector<Voice*> all;
    uint64_t lastSerial = 0;
    float sceneVolume = 1;
};

/// Tolerance for rounding errors, in seconds: frame times may add up to slightly less than the length of a clip.
constexpr double kVoiceSlack = 1e-6;
constexpr float kMaxPitch = 16;

}  // namespace

float Spatial::GainAt(float distance) const {
    // The negated comparison also returns the full volume if the distance is NaN.
    if (!(distance > minDistance)) return 1;
    float gain = 0;
    if (rolloff == AudioRolloff::Linear) {
        if (distance < maxDistance) gain = (maxDistance - distance) / (maxDistance - minDistance);
    } else {
        // A minimum distance of 0 would make every sound silent.
        const float near = minDistance > 0 ? minDistance : 1;
        gain = near / std::max(near, std::min(distance, maxDistance));
    }
    return Lerp(1, gain, blend);
}

Voice::~Voice() {
    Stop();
}

void Voice::Play(std::shared_ptr<const AudioClip> clip) {
    Stop();
    if (!clip) return;
    mClip = std::move(clip);
    // The clip is at its start now: `Stop` has set `mStoredPosition` to 0.
    mStoredTime = Time::UnscaledNow();

    StartedVoices& voices = Runtime::State<StartedVoices>();
    mSerial = ++voices.lastSerial;
    voices.all.push_back(this);
}

void Voice::Stop() {
    if (mClip && Runtime::Has<StartedVoices>()) std::erase(Runtime::State<StartedVoices>().all, this);
    mClip = nullptr;
    mPaused = false;
    mStoredPosition = 0;
}

void Voice::Pause() {
    StorePosition();
    mPaused = mClip != nullptr;
}

void Voice::Resume() {
    StorePosition();
    mPaused = false;
}

double Voice::Played() const {
    return mStoredPosition + (mPaused ? 0 : (Time::UnscaledNow() - mStoredTime) * mPitch);
}

bool Voice::IsPlaying() const {
    return mClip && (mLooped || mPaused || Played() + kVoiceSlack < mClip->Length());
}

float Voice::Position() const {
    if (!IsPlaying() || mClip->Length() <= 0) return 0;
    return static_cast<float>(std::fmod(Played(), mClip->Length()));
}

void Voice::StorePosition() {
    if (!IsPlaying()) return Stop();
    mStoredPosition = Position();
    mStoredTime = Time::UnscaledNow();
}

void Voice::SetPosition(float seconds) {
    if (!IsPlaying()) return;
    // Start the clip again, which also changes `Serial`. `Play` ends a pause, so restore it.
    const bool paused = mPaused;
    Play(mClip);
    mPaused = paused;
    mStoredPosition = std::isfinite(seconds) ? std::max(seconds, 0.0f) : 0;
}

void Voice::SetPitch(float pitch) {
    StorePosition();
    mPitch = pitch > 0 ? std::min(pitch, kMaxPitch) : 0;
}

void Voice::SetLooped(bool looped) {
    StorePosition();
    mLooped = looped;
}

Vector3 Voice::WorldPosition() const {
    return follow ? follow->Position() : fixedPosition;
}

float Voice::Gain() const {
    const AudioListener* listener = AudioListener::Current();
    const float distance = listener ? Distance(listener->GetTransform().Position(), WorldPosition()) : 0;
    const float scene = usesSceneVolume ? Runtime::State<StartedVoices>().sceneVolume : 1;
    return Clamp01(volume) * scene * spatial.GainAt(distance);
}

void Voice::SetSceneVolume(float volume) {
    Runtime::State<StartedVoices>().sceneVolume = Clamp01(volume);
}

std::span<Voice* const> Voice::All() {
    auto& all = Runtime::State<StartedVoices>().all;
    std::erase_if(all, [](const Voice* voice) { return !voice->IsPlaying(); });
    return all;
}

}  // namespace Quillory
