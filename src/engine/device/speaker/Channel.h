#pragma once

#include <array>
#include <vector>

#include "engine/device/speaker/SoundStream.h"

namespace Quillory {

class AudioClip;
class Voice;

/// The samples of a clip as the mixer takes them: all in one buffer, or none where it is long and read as it plays.
struct ClipSamples {
    /// Throws `Error` for a broken clip. A sound with a place has to be `mono`; one without is never, since the mixer
    /// would place it straight ahead, where it is quieter.
    ClipSamples(const AudioClip& clip, bool mono);
    ClipSamples(const ClipSamples&) = delete;
    ~ClipSamples();

    bool mono;
    unsigned buffer = 0;
};

/// One source of the mixer, for one play of one voice.
class Channel {
public:
    /// Starts where the voice is. It stays silent when the mixer has no source left.
    Channel(const Voice& voice, std::shared_ptr<const ClipSamples> samples);
    Channel(const Channel&) = delete;
    ~Channel();

    void Follow(const Voice& voice);
    /// Without a voice any more, either to the end of its clip or silenced: a wave that is cut clicks. False once
    /// nothing of it is left to hear.
    bool Leave(bool toItsEnd);

private:
    void Place(const Voice& voice) const;
    bool FallSilent();
    void Refill(bool looped);

    std::shared_ptr<const AudioClip> mClip;
    std::shared_ptr<const ClipSamples> mSamples;
    unsigned mSource = 0;
    /// Since when its gain is 0, by the mixer's clock; below 0 while it can be heard.
    int64_t mSilentSince = -1;

    /// For a long clip. The buffers hold two seconds, which outlasts the long frames of a load.
    std::unique_ptr<SoundStream> mStream;
    std::array<unsigned, 8> mBuffers{};
    std::vector<unsigned> mIdle;
};

}  // namespace Quillory
