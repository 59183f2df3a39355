#include "engine/sound/AudioClip.h"

namespace Quillory {

AudioClip::AudioClip(const AssetSource& source) : SharedAsset(source.title), mFile(source.file), mBytes(source.bytes) {
    mLength = TakeHeader<Header>(mBytes).length;
    if (!std::isfinite(mLength) || mLength < 0) throw Error("the length of the sound is invalid");
}

REGISTER_ASSET(AudioClip)

}  // namespace Quillory
