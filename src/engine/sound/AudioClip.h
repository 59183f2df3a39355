#pragma once

#include "engine/content/AssetRef.h"

namespace Quillory {

/// A sound. Headless only its length counts.
class AudioClip : public SharedAsset {
public:
    static constexpr std::string_view kAssetKind = "audio";

    explicit AudioClip(const AssetSource& source);
    /// Silence of that length.
    AudioClip(std::string_view name, float length) : SharedAsset(name), mLength(length) {}

    /// Seconds.
    float Length() const { return mLength; }
    /// The sound file, as it was recorded.
    std::string_view File() const { return mBytes; }

    /// What stands ahead of the sound file in a bundle.
    struct Header {
        float length = 0;
    };

private:
    float mLength = 0;
    std::shared_ptr<const void> mFile;
    std::string_view mBytes;
};

}  // namespace Quillory
