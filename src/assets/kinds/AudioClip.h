#pragma once

#include "assets/bundle/AssetObject.h"

namespace Quillory {

/// A sound. Headless only its length counts.
class AudioClip : public Tracked {
public:
    static constexpr std::string_view kAssetKind = "audio";

    explicit AudioClip(const AssetSource& source);

    const std::string& Name() const { return mName; }
    /// Seconds.
    float Length() const { return mLength; }
    /// The sound file, as it was recorded.
    std::string_view File() const { return mBytes; }

    /// What stands ahead of the sound file in a bundle.
    struct Header {
        float length = 0;
    };

private:
    std::string mName;
    float mLength = 0;
    std::shared_ptr<const BundleFile> mFile;
    std::string_view mBytes;
};

}  // namespace Quillory
