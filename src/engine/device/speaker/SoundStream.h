#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

namespace Quillory {

/// Reads the samples of a WAV or Ogg Vorbis file in chunks. A frame is one sample for each channel.
class SoundStream {
public:
    /// Opens a sound. `file` is the content of the sound file, and must outlive the stream. Throws `Error` if the sound
    /// can't be played.
    static std::unique_ptr<SoundStream> Open(std::string_view file);
    virtual ~SoundStream() = default;

    /// 1 or 2.
    int Channels() const { return mChannels; }
    /// Frames per second.
    int Rate() const { return mRate; }
    int64_t Frames() const { return mFrames; }

    /// Reads as many complete frames as fit into `samples`, or fewer at the end of the sound. Returns the number of
    /// samples read.
    virtual size_t Read(std::span<int16_t> samples) = 0;
    virtual void Seek(int64_t frame) = 0;

protected:
    void Describe(int64_t channels, int64_t rate, int64_t frames);

private:
    int mChannels = 0;
    int mRate = 0;
    int64_t mFrames = 0;
};

}  // namespace Quillory
