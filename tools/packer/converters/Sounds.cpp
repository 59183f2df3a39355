#include "../Converter.h"
#include "engine/sound/AudioClip.h"
#include "Synthesiser.h"
#include "engine/base/Error.h"

namespace Quillory {

namespace {

template <class T>
T At(const std::string& bytes, size_t offset) {
    T value{};
    if (offset > bytes.size() || bytes.size() - offset < sizeof value) throw Error("the sound is cut short");
    std::memcpy(&value, bytes.data() + offset, sizeof value);
    return value;
}

/// Seconds, from the byte rate of the format and the size of the samples.
float LengthOfWav(const std::string& bytes) {
    const bool isWav = bytes.size() >= 12 && bytes.starts_with("RIFF") && bytes.compare(8, 4, "WAVE") == 0;
    if (!isWav) throw Error("no WAV sound");
    uint32_t byteRate = 0;
    for (size_t at = 12; at < bytes.size();) {
        const std::string chunk = bytes.substr(at, 4);
        const auto size = At<uint32_t>(bytes, at + 4);
        if (chunk == "fmt ") byteRate = At<uint32_t>(bytes, at + 16);
        if (chunk == "data" && byteRate) return float(double(std::min<size_t>(size, bytes.size() - at - 8)) / byteRate);
        at += 8 + size_t(size) + size % 2;
    }
    throw Error("a WAV sound without samples");
}

/// Seconds, from the sample rate in the first page and the position in the last.
float LengthOfOgg(const std::string& bytes) {
    const size_t head = bytes.find("\x01vorbis");
    const size_t last = bytes.rfind("OggS");
    if (!bytes.starts_with("OggS") || head == bytes.npos) throw Error("no Ogg Vorbis sound");
    const auto sampleRate = At<uint32_t>(bytes, head + 12);
    if (sampleRate == 0) throw Error("an Ogg Vorbis sound without a sample rate");
    const auto samples = At<int64_t>(bytes, last + 6);
    if (samples < 0) throw Error("an Ogg Vorbis sound without an end");
    return float(double(samples) / sampleRate);
}

template <float (*LengthOf)(const std::string&)>
void ConvertSound(const Source& source, std::string bytes, BundleDraft& bundle) {
    const AudioClip::Header header{LengthOf(bytes)};
    bytes.insert(0, reinterpret_cast<const char*>(&header), sizeof header);
    bundle.Add(source, AudioClip::kAssetKind, std::move(bytes));
}

void ConvertScore(const Source& source, std::string bytes, BundleDraft& bundle) {
    ConvertSound<LengthOfWav>(source, WavOf(Synthesise(bytes)), bundle);
}

}  // namespace

REGISTER_CONVERTER(Score, ".sound", Home::Folder, ConvertScore)
REGISTER_CONVERTER(Wav, ".wav", Home::Folder, ConvertSound<LengthOfWav>)
REGISTER_CONVERTER(Ogg, ".ogg", Home::Folder, ConvertSound<LengthOfOgg>)

}  // namespace Quillory
