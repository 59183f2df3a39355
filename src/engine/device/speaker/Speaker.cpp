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

double EndOf(const Voice& voice) {
    if (voice.Looped() || voice.Paused() || voice.Pitch() == 0) return kNever;
    // Subtract a millisecond, because frame times are rounded.
    return Time::UnscaledNow() + (voice.Clip()->Length() - voice.Position()) / voice.Pitch() - 1e-3;
}

/// Returns whether to skip a voice because louder ones start the same clip in this frame. Playing all of them would be
/// too loud, so only the loudest 2D sound and the two loudest 3D sounds are played.
bool IsDuplicate(const Voice& voice, std::span<const Voice* const> begun) {
    const bool flat = voice.spatial.blend == 0;
    const auto isLouderDuplicate = [&](const Voice* other) {
        return other->Clip() == voice.Clip() && !other->Looped() && (other->spatial.blend == 0) == flat &&
               std::pair(-other->Gain(), other->Serial()) < std::pair(-voice.Gain(), voice.Serial());
    };
    return !voice.Looped() && std::ranges::count_if(begun, isLouderDuplicate) >= (flat ? 1 : 2);
}

}  // namespace

struct Speaker::State {
    struct Decoded {
        std::weak_ptr<const AudioClip> clip;
        /// Samples for 2D sounds (index 0) and 3D sounds (index 1).
        std::shared_ptr<const ClipSamples> samples[2];
        bool broken = false;
    };
    struct Playing {
        uint64_t serial;
        /// Null if the clip is malformed, or if the voice isn't played because louder voices started the same clip in
        /// the same frame.
        std::unique_ptr<Channel> channel;
        /// Time at which the voice ends unless it is stopped earlier, in unscaled seconds.
        double end = 0;
        bool updated = false;
    };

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

    std::unique_ptr<Channel> Start(const Voice& voice) {
        std::erase_if(decoded, [](const auto& entry) { return entry.second.clip.expired(); });
        Decoded& entry = decoded[voice.Clip().get()];
        if (entry.broken) return nullptr;
        entry.clip = voice.Clip();
        const bool placed = voice.spatial.blend > 0;
        try {
            if (!entry.samples[placed]) entry.samples[placed] = std::make_shared<ClipSamples>(*voice.Clip(), placed);
        } catch (const Error& error) {
            Debug::LogError("The sound {0} cannot be played: {1}", voice.Clip()->Name(), error.what());
            entry.broken = true;
            return nullptr;
        }
        return std::make_unique<Channel>(voice, entry.samples[placed]);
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
    mState = nullptr;
    mState = std::make_unique<State>(alcOpenDevice(nullptr), nullptr);
    if (!mState->context) mState = nullptr;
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
    auto state = std::make_unique<State>(alcLoopbackOpenDeviceSOFT(nullptr), attributes);
    return std::unique_ptr<Speaker>(state->context ? new Speaker(std::move(state)) : nullptr);
}

void Speaker::Update() {
    if (!mState || !mState->Connected()) FindCard();
    if (!mState) return;
    auto& playing = mState->playing;
    const auto entryOf = [&](const Voice* voice) {
        return std::ranges::find(playing, voice->Serial(), &State::Playing::serial);
    };
    std::vector<const Voice*> begun;
    std::ranges::copy_if(Voice::All(), std::back_inserter(begun),
                         [&](const Voice* voice) { return entryOf(voice) == playing.end(); });
    for (const Voice* voice : Voice::All()) {
        auto entry = entryOf(voice);
        if (entry == playing.end())
            entry =
                playing.insert(entry, {voice->Serial(), IsDuplicate(*voice, begun) ? nullptr : mState->Start(*voice)});
        if (entry->channel) entry->channel->Update(*voice);
        entry->end = EndOf(*voice);
        entry->updated = true;
    }
    std::erase_if(playing, [](State::Playing& entry) {
        if (std::exchange(entry.updated, false)) return false;
        // If the voice has ended on its own, let the sound finish: after a long frame, the mixer still has part of it
        // to play.
        return !entry.channel || !entry.channel->FinishOrFade(entry.end <= Time::UnscaledNow());
    });
}

void Speaker::Mix(std::span<float> samples) {
    alcRenderSamplesSOFT(mState->device, samples.data(), ALCsizei(samples.size() / 2));
}

}  // namespace Quillory
