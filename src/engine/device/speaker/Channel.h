#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/device/speaker/SoundStream.h"

namespace Quillory {

class AudioClip;
class Voice;

/// A clip's samples in the mixer's format. Short clips are stored in a buffer. Long clips have no buffer, and are
/// streamed.
struct ClipSamples {
    /// Throws `Error` if the clip is malformed. `mono` must be true for 3D sounds, because the mixer can only place
    /// mono sounds. It must be false for 2D sounds: placed straight ahead, they would be quieter.
    ClipSamples(const AudioClip& clip, bool mono);
    ClipSamples(const ClipSamples&) = delete;
    ~ClipSamples();

    bool mono;
    unsigned buffer = 0;
};

/// A source in the mixer, which plays a voice once.
class Channel {
public:
    /// Starts at the voice's current position in the clip. Stays silent if the mixer has no free source.
    Channel(const Voice& voice, std::shared_ptr<const ClipSamples> samples);
    Channel(const Channel&) = delete;
    ~Channel();

    void Update(const Voice& voice);
    /// Call this in each frame after the voice has ended. Either plays the clip to its end or fades it out, because an
    /// abrupt end would be heard as a click. Returns false once the channel is silent.
    bool FinishOrFade(bool toItsEnd);

private:
    void UpdatePosition(const Voice& voice) const;
    /// Sets the gain to 0, which the mixer reaches gradually. Returns whether the channel is already silent. Call this
    /// in each frame until it is.
    bool FadeOut();
    /// Adds the next part of the clip to the source's queue. Only for clips that are streamed.
    void Refill(bool looped);

    std::shared_ptr<const AudioClip> mClip;
    std::shared_ptr<const ClipSamples> mSamples;
    unsigned mSource = 0;
    /// Time on the mixer's clock when the current fade-out started. Empty if there is none.
    std::optional<int64_t> mFadeStart;

    /// Null for short clips. The buffers hold two seconds of sound, to bridge the long frames during loading.
    std::unique_ptr<SoundStream> mStream;
    std::array<unsigned, 8> mBuffers{};
    /// The buffers that aren't in the source's queue.
    std::vector<unsigned> mIdle;
};

}  // namespace Quillory
