#include "engine/device/speaker/Speaker.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/alext.h>

#include "engine/base/Debug.h"
#include "engine/device/QuietTerminal.h"
#include "engine/device/speaker/Channel.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/Voice.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

constexpr double kNever = std::numeric_limits<double>::infinity();

/// Returns the time at which the voice ends unless it is stopped earlier, in unscaled seconds.
double EndOf(const Voice& voice) {
    if (voice.Looped() || voice.Paused() || voice.Pitch() == 0) return kNever;
    // Subtract a millisecond, because frame times are rounded.
    return Time::UnscaledNow() + (voice.Clip()->Length() - voice.Position()) / voice.Pitch() - 1e-3;
}

bool Is2D(const Voice& voice) {
    return voice.spatial.blend == 0;
}

/// Returns whether to skip a voice because louder ones start the same clip in this frame. Playing all of them would be
/// too loud, so only the loudest 2D sound and the two loudest 3D sounds are played. `started` contains all voices that
/// start in this frame.
bool IsDuplicate(const Voice& voice, std::span<const Voice* const> started) {
    if (voice.Looped()) return false;
    const auto isLouderDuplicate = [&](const Voice* other) {
        if (other->Clip() != voice.Clip() || other->Looped() || Is2D(*other) != Is2D(voice)) return false;
        // Of equally loud voices, the oldest one counts as the loudest.
        return std::pair(-other->Gain(), other->Serial()) < std::pair(-voice.Gain(), voice.Serial());
    };
    const int maxVoices = Is2D(voice) ? 1 : 2;
    return std::ranges::count_if(started, isLouderDuplicate) >= maxVoices;
}

}  // namespace

struct Speaker::State {
    struct Decoded {
        std::weak_ptr<const AudioClip> clip;
        /// Null until the clip is first played as such a sound.
        std::shared_ptr<const ClipSamples> samples2D, samples3D;
        /// Whether the clip is malformed.
        bool broken = false;
    };
    struct Playing {
        /// Called in each frame after the voice has ended or was stopped. Returns whether the sound can still be heard.
        bool FadesOut() {
            if (!channel) return false;
            // If the voice has ended on its own, let the sound finish: after a long frame, the mixer still has part of
            // it to play.
            const bool hasEndedOnItsOwn = end <= Time::UnscaledNow();
            return channel->FinishOrFade(/*toItsEnd=*/hasEndedOnItsOwn);
        }

        uint64_t serial;
        /// Null if the clip is malformed, or if the voice isn't played because louder voices started the same clip in
        /// the same frame.
        std::unique_ptr<Channel> channel;
        /// Time at which the voice ends unless it is stopped earlier, in unscaled seconds.
        double end = 0;
        /// Whether the voice still existed in this frame.
        bool updated = false;
    };

    /// Creates a context for the device, and makes it the current one. `context` stays null if this fails, or if
    /// `opened` is null. The device is closed by the destructor.
    State(ALCdevice* opened, const ALCint* attributes)
        : device(opened), context(device ? alcCreateContext(device, attributes) : nullptr) {
        if (context) alcMakeContextCurrent(context);
    }

    ~State() {
        playing.clear();
        decoded.clear();
        if (context) {
            alcMakeContextCurrent(nullptr);
            alcDestroyContext(context);
        }
        if (device) alcCloseDevice(device);
    }

    /// Returns false if the sound card was removed.
    bool Connected() const {
        ALCint connected = ALC_TRUE;
        alcGetIntegerv(device, ALC_CONNECTED, 1, &connected);
        return connected;
    }

    /// Returns the channel that plays a new voice. Returns null if its clip is malformed.
    std::unique_ptr<Channel> Start(const Voice& voice) {
        // Remove destroyed clips first: the voice's clip may have the same address as one of them.
        std::erase_if(decoded, [](const auto& entry) { return entry.second.clip.expired(); });
        Decoded& entry = decoded[voice.Clip().get()];
        if (entry.broken) return nullptr;
        entry.clip = voice.Clip();

        const bool is3D = voice.spatial.blend > 0;
        std::shared_ptr<const ClipSamples>& samples = is3D ? entry.samples3D : entry.samples2D;
        try {
            if (!samples) samples = std::make_shared<ClipSamples>(*voice.Clip(), /*mono=*/is3D);
        } catch (const Error& error) {
            Debug::LogError("The sound {0} cannot be played: {1}", voice.Clip()->Name(), error.what());
            entry.broken = true;
            return nullptr;
        }
        return std::make_unique<Channel>(voice, samples);
    }

    ALCdevice* const device;
    ALCcontext* const context;
    std::unordered_map<const AudioClip*, Decoded> decoded;
    std::vector<Playing> playing;
};

Speaker::Speaker(std::unique_ptr<State> state) : mState(std::move(state)) {}

Speaker::~Speaker() = default;

std::unique_ptr<Speaker> Speaker::Open() {
    std::unique_ptr<Speaker> speaker(new Speaker(nullptr));
    speaker->FindCard();
    if (!speaker->mState) Debug::Log("There is no sound card: the game is silent");
    return speaker;
}

void Speaker::FindCard() {
    constexpr double kSearchInterval = 3;
    if (Time::UnscaledNow() < mNextSearch) return;
    mNextSearch = Time::UnscaledNow() + kSearchInterval;
    const QuietTerminal quiet;

    // Destroy the old state first, because its destructor resets the current context.
    mState = nullptr;
    ALCdevice* const defaultDevice = alcOpenDevice(/*devicename=*/nullptr);
    auto state = std::make_unique<State>(defaultDevice, /*attributes=*/nullptr);
    if (state->context) mState = std::move(state);
}

std::unique_ptr<Speaker> Speaker::OpenLoopback() {
    const ALCint attributes[] = {ALC_FORMAT_CHANNELS_SOFT,
                                 ALC_STEREO_SOFT,
                                 ALC_FORMAT_TYPE_SOFT,
                                 ALC_FLOAT_SOFT,
                                 ALC_FREQUENCY,
                                 kLoopbackRate,
                                 0};
    const QuietTerminal quiet;
    auto state = std::make_unique<State>(alcLoopbackOpenDeviceSOFT(/*deviceName=*/nullptr), attributes);
    return std::unique_ptr<Speaker>(state->context ? new Speaker(std::move(state)) : nullptr);
}

void Speaker::Update() {
    if (!mState || !mState->Connected()) FindCard();
    if (!mState) return;
    auto& playing = mState->playing;
    const auto entryOf = [&](const Voice* voice) {
        return std::ranges::find(playing, voice->Serial(), &State::Playing::serial);
    };

    // Find all voices that start in this frame, because `IsDuplicate` compares them. Do this before the first one gets
    // an entry: voices with an entry no longer count as new.
    std::vector<const Voice*> started;
    std::ranges::copy_if(Voice::All(), std::back_inserter(started),
                         [&](const Voice* voice) { return entryOf(voice) == playing.end(); });

    for (State::Playing& entry : playing) entry.updated = false;
    for (const Voice* voice : Voice::All()) {
        auto entry = entryOf(voice);
        if (entry == playing.end()) {
            // If many voices start the same clip in one frame, only the loudest are played. The others also get an
            // entry, but no channel, so that they don't start in the next frame either.
            std::unique_ptr<Channel> channel;
            if (!IsDuplicate(*voice, started)) channel = mState->Start(*voice);
            entry = playing.insert(playing.end(), {.serial = voice->Serial(), .channel = std::move(channel)});
        }
        if (entry->channel) entry->channel->Update(*voice);
        entry->end = EndOf(*voice);
        entry->updated = true;
    }

    // The voices of all other entries have ended or were stopped. Remove these entries as soon as they are silent.
    std::erase_if(playing, [](State::Playing& entry) { return !entry.updated && !entry.FadesOut(); });
}

void Speaker::Mix(std::span<float> samples) {
    alcRenderSamplesSOFT(mState->device, samples.data(), ALCsizei(samples.size() / 2));
}

}  // namespace Quillory
