#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

namespace Quillory {

/// The samples of a WAV or Ogg Vorbis file, piece by piece. A frame is one sample of each channel.
class SoundStream {
public:
    /// The bytes have to outlive the stream. Throws `Error` with the reason when they are no sound that can be played.
    static std::unique_ptr<SoundStream> Open(std::string_view file);
    virtual ~SoundStream() = default;

    /// 1 or 2.
    int Channels() const { return mChannels; }
    /// Frames a second.
    int Rate() const { return mRate; }
    int64_t Frames() const { return mFrames; }

    /// Gives the number of samples written: whole frames, and fewer than fit only at the end.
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
