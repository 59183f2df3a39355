#pragma once

#include "engine/content/AssetRef.h"

namespace Quillory {

/// A sound. Without an audio device, only its length is used.
class AudioClip : public SharedAsset {
public:
    static constexpr std::string_view kAssetKind = "audio";

    explicit AudioClip(const AssetSource& source);
    /// Creates a silent clip of this length.
    AudioClip(std::string_view name, float length) : SharedAsset(name), mLength(length) {}

    /// Length of the clip, in seconds.
    float Length() const { return mLength; }
    /// Returns the original sound file.
    std::string_view File() const { return mBytes; }

    /// Data that precedes the sound file in a bundle.
    struct Header {
        float length = 0;
    };

private:
    float mLength = 0;
    std::shared_ptr<const void> mFile;
    std::string_view mBytes;
};

}  // namespace Quillory
