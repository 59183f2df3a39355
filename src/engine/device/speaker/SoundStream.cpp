#include "engine/device/speaker/SoundStream.h"

#define OV_EXCLUDE_STATIC_CALLBACKS
#include <vorbis/vorbisfile.h>

#include "engine/base/Error.h"
#include "engine/math/Numbers.h"

namespace Quillory {

namespace {

template <class T>
T ReadLittleEndian(std::string_view bytes, size_t offset) {
    T value{};
    if (offset > bytes.size() || bytes.size() - offset < sizeof value) throw Error("the file is truncated");
    std::memcpy(&value, bytes.data() + offset, sizeof value);
    return value;
}

class WavStream final : public SoundStream {
public:
    /// Reads the header of a WAV file. `file` is the content of the file. Throws `Error` if the format isn't supported.
    explicit WavStream(std::string_view file) { ReadFormat(FindSamples(file)); }

    size_t Read(std::span<int16_t> samples) override {
        const size_t count = std::min<size_t>(samples.size() / Channels(), Frames() - mFrame) * Channels();
        const size_t first = size_t(mFrame) * Channels();
        for (size_t i = 0; i < count; ++i) samples[i] = Sample((first + i) * mBytesPerSample);
        mFrame += int64_t(count) / Channels();
        return count;
    }

    void Seek(int64_t frame) override { mFrame = std::clamp<int64_t>(frame, 0, Frames()); }

private:
    /// Sets `mData`. Returns the chunk of the file that describes the format of the samples.
    std::string_view FindSamples(std::string_view file) {
        // The file header is followed by chunks. Each chunk consists of a name (4 bytes), the size of its content (4
        // bytes), and the content, which is padded to an even size. "fmt " describes the samples in "data".
        constexpr size_t kFileHeaderSize = 12, kChunkHeaderSize = 8;
        std::string_view format;
        size_t at = kFileHeaderSize;
        while (at < file.size() && mData.empty()) {
            const std::string_view name = file.substr(at, 4);
            const size_t size = ReadLittleEndian<uint32_t>(file, at + 4);
            if (name == "fmt ") format = file.substr(at + kChunkHeaderSize, size);
            if (name == "data") mData = file.substr(at + kChunkHeaderSize, size);
            const size_t padding = size % 2;
            at += kChunkHeaderSize + size + padding;
        }
        return format;
    }

    void ReadFormat(std::string_view format) {
        // Positions of the values in "fmt ", in bytes. An extended format contains the actual coding further back.
        constexpr size_t kCodingAt = 0, kChannelsAt = 2, kRateAt = 4, kBitsAt = 14, kExtendedCodingAt = 24;
        constexpr uint16_t kInteger = 1, kFloat = 3, kExtended = 0xFFFE;
        auto coding = ReadLittleEndian<uint16_t>(format, kCodingAt);
        const int channels = ReadLittleEndian<uint16_t>(format, kChannelsAt);
        const auto framesPerSecond = ReadLittleEndian<uint32_t>(format, kRateAt);
        const auto bitsPerSample = ReadLittleEndian<uint16_t>(format, kBitsAt);
        if (coding == kExtended) coding = ReadLittleEndian<uint16_t>(format, kExtendedCodingAt);

        mFloat = coding == kFloat;
        const bool isWholeBytes = bitsPerSample % 8 == 0 && bitsPerSample >= 8 && bitsPerSample <= 32;
        const bool isSupported = mFloat ? bitsPerSample == 32 : coding == kInteger && isWholeBytes;
        if (!isSupported) throw Error("unsupported WAV encoding");

        mBytesPerSample = bitsPerSample / 8;
        const size_t sampleCount = mData.size() / mBytesPerSample;
        // `Describe` rejects a file with 0 channels. Until then, avoid a division by zero.
        Describe(channels, framesPerSecond, int64_t(sampleCount / std::max(channels, 1)));
    }

    /// Returns the sample at a position in `mData`, converted to 16 bits.
    int16_t Sample(size_t at) const {
        if (mFloat) return int16_t(std::clamp(ToInt(ReadLittleEndian<float>(mData, at) * 32767.0), -32768, 32767));
        // Samples of 8 bits are unsigned, with 128 as the middle.
        if (mBytesPerSample == 1) return int16_t((ReadLittleEndian<uint8_t>(mData, at) - 128) * 256);
        // The two highest bytes of a longer sample come last.
        return ReadLittleEndian<int16_t>(mData, at + mBytesPerSample - 2);
    }

    std::string_view mData;
    size_t mBytesPerSample = 0;
    bool mFloat = false;
    int64_t mFrame = 0;
};

class OggStream final : public SoundStream {
public:
    explicit OggStream(std::string_view file) : mBytes(file) {
        if (ov_open_callbacks(this, &mFile.state, nullptr, 0, {&ReadBytes, &SeekBytes, nullptr, &TellBytes}) != 0) {
            throw Error("not a WAV or Ogg Vorbis file");
        }
        if (ov_streams(&mFile.state) != 1) throw Error("the file contains several Ogg Vorbis streams");
        const vorbis_info& info = *ov_info(&mFile.state, 0);
        Describe(info.channels, info.rate, ov_pcm_total(&mFile.state, 0));
    }

    size_t Read(std::span<int16_t> samples) override {
        // Only read complete frames.
        const size_t wanted = samples.size() / Channels() * Channels();
        size_t count = 0;
        // A call may return fewer samples than requested.
        while (count < wanted) {
            const int maxBytes = int(std::min<size_t>(wanted - count, 1 << 16) * sizeof(int16_t));
            const long bytesRead =
                ov_read(&mFile.state, reinterpret_cast<char*>(&samples[count]), maxBytes, /*bigendianp=*/0,
                        /*word=*/sizeof(int16_t), /*sgned=*/1, /*bitstream=*/nullptr);
            // 0 at the end of the file, negative after an error.
            if (bytesRead <= 0) break;
            count += size_t(bytesRead) / sizeof(int16_t);
        }
        return count;
    }

    void Seek(int64_t frame) override { ov_pcm_seek(&mFile.state, std::clamp<int64_t>(frame, 0, Frames())); }

private:
    static size_t ReadBytes(void* to, size_t size, size_t count, void* stream) {
        auto& self = *static_cast<OggStream*>(stream);
        const size_t copied = self.mBytes.copy(static_cast<char*>(to), size * count, self.mAt);
        self.mAt += copied;
        return size ? copied / size : 0;
    }
    static int SeekBytes(void* stream, ogg_int64_t offset, int from) {
        auto& self = *static_cast<OggStream*>(stream);
        const int64_t size = int64_t(self.mBytes.size());
        const int64_t base = from == SEEK_SET ? 0 : from == SEEK_CUR ? int64_t(self.mAt) : size;
        if (offset < -base || offset > size - base) return -1;
        self.mAt = size_t(base + offset);
        return 0;
    }
    static long TellBytes(void* stream) { return long(static_cast<OggStream*>(stream)->mAt); }

    /// A separate struct, so that the file is closed even if the constructor throws.
    struct File {
        ~File() { ov_clear(&state); }
        OggVorbis_File state{};
    };

    std::string_view mBytes;
    size_t mAt = 0;
    File mFile;
};

}  // namespace

std::unique_ptr<SoundStream> SoundStream::Open(std::string_view file) {
    if (file.starts_with("RIFF")) return std::make_unique<WavStream>(file);
    return std::make_unique<OggStream>(file);
}

void SoundStream::Describe(int64_t channels, int64_t rate, int64_t frames) {
    if (channels < 1 || channels > 2) throw Error("a sound must have one or two channels");
    if (rate < 1000 || rate > 384'000) throw Error("invalid sample rate");
    if (frames < 1) throw Error("the sound is empty");
    mChannels = int(channels);
    mRate = int(rate);
    mFrames = frames;
}

}  // namespace Quillory
