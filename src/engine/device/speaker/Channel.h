#pragma once

#include <array>
#include <vector>

#include "engine/device/speaker/SoundStream.h"

namespace Quillory {

class AudioClip;
class Voice;

/// The samples of a clip in the mixer's format. A short clip is in one buffer; a long one has no buffer, and is
/// streamed.
struct ClipSamples {
    /// Throws `Error` if the clip is malformed. Sounds with a position must be `mono`. Other sounds must not: the mixer
    /// would place them straight ahead, where they are quieter.
    ClipSamples(const AudioClip& clip, bool mono);
    ClipSamples(const ClipSamples&) = delete;
    ~ClipSamples();

    bool mono;
    unsigned buffer = 0;
};

/// A source in the mixer that plays a voice once.
class Channel {
public:
    /// Starts at the voice's position in the clip. Stays silent if the mixer has no free source.
    Channel(const Voice& voice, std::shared_ptr<const ClipSamples> samples);
    Channel(const Channel&) = delete;
    ~Channel();

    void Follow(const Voice& voice);
    /// Called each frame after the voice has ended. Plays the clip to its end or fades it out, because cutting off a
    /// wave would click. Returns false once nothing can be heard any more.
    bool FinishOrFade(bool toItsEnd);

private:
    void Place(const Voice& voice) const;
    bool FallSilent();
    void Refill(bool looped);

    std::shared_ptr<const AudioClip> mClip;
    std::shared_ptr<const ClipSamples> mSamples;
    unsigned mSource = 0;
    /// When the gain became 0, on the mixer's clock. Negative while the sound is audible.
    int64_t mSilentSince = -1;

    /// Only for long clips. The buffers contain two seconds, which is enough for the long frames during loading.
    std::unique_ptr<SoundStream> mStream;
    std::array<unsigned, 8> mBuffers{};
    std::vector<unsigned> mIdle;
};

}  // namespace Quillory
