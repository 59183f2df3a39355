#include "../Converter.h"
#include "Synthesiser.h"
#include "engine/device/speaker/SoundStream.h"
#include "engine/sound/AudioClip.h"

namespace Quillory {

namespace {

/// Opens the sound as the game would, so that the packer reports errors in it.
void ConvertSound(const Source& source, std::string bytes, BundleDraft& bundle) {
    const auto sound = SoundStream::Open(bytes);
    const AudioClip::Header header{float(double(sound->Frames()) / sound->Rate())};
    bytes.insert(0, reinterpret_cast<const char*>(&header), sizeof header);
    bundle.Add(source, AudioClip::kAssetKind, std::move(bytes));
}

void ConvertScore(const Source& source, std::string bytes, BundleDraft& bundle) {
    ConvertSound(source, EncodeWav(Synthesise(bytes)), bundle);
}

}  // namespace

REGISTER_CONVERTER(Score, ".sound", TargetBundle::Folder, ConvertScore)
REGISTER_CONVERTER(Wav, ".wav", TargetBundle::Folder, ConvertSound)
REGISTER_CONVERTER(Ogg, ".ogg", TargetBundle::Folder, ConvertSound)

}  // namespace Quillory
