#include "engine/device/speaker/Speaker.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/alext.h>

#include "engine/base/Debug.h"
#include "engine/device/QuietTerminal.h"
#include "engine/device/speaker/Channel.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/Voice.h"

namespace Quillory {

struct Speaker::State {
    struct Decoded {
        std::weak_ptr<const AudioClip> clip;
        /// As it was recorded, and for a place.
        std::shared_ptr<const ClipSamples> samples[2];
        bool broken = false;
    };
    struct Playing {
        uint64_t serial;
        /// None for a broken clip.
        std::unique_ptr<Channel> channel;
        bool followed = false;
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
    std::unique_ptr<State> state;
    {
        const QuietTerminal quiet;
        state = std::make_unique<State>(alcOpenDevice(nullptr), nullptr);
    }
    if (state->context) return std::unique_ptr<Speaker>(new Speaker(std::move(state)));
    Debug::Log("There is no sound card: the game is silent");
    return nullptr;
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

void Speaker::Follow() {
    auto& playing = mState->playing;
    for (const Voice* voice : Voice::All()) {
        auto entry = std::ranges::find(playing, voice->Serial(), &State::Playing::serial);
        if (entry == playing.end()) entry = playing.insert(entry, {voice->Serial(), mState->Start(*voice)});
        if (entry->channel) entry->channel->Follow(*voice);
        entry->followed = true;
    }
    std::erase_if(playing, [](const State::Playing& entry) { return !entry.followed; });
    for (State::Playing& entry : playing) entry.followed = false;
}

void Speaker::Mix(std::span<float> samples) {
    alcRenderSamplesSOFT(mState->device, samples.data(), ALCsizei(samples.size() / 2));
}

}  // namespace Quillory
