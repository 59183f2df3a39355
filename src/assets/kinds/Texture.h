#pragma once

#include "assets/bundle/AssetObject.h"

namespace Quillory {

/// A picture. Headless only its size counts; the window decodes it when it is first drawn.
class Texture : public Tracked {
public:
    static constexpr std::string_view kAssetKind = "texture";
    /// In pixels.
    static constexpr uint32_t kLongest = 65536;

    explicit Texture(const AssetSource& source);

    const std::string& Name() const { return mName; }
    int Width() const { return mWidth; }
    int Height() const { return mHeight; }
    /// The picture file, as it was drawn.
    std::string_view File() const { return mBytes; }

    /// What stands ahead of the picture file in a bundle.
    struct Header {
        uint32_t width = 0;
        uint32_t height = 0;
    };

private:
    std::string mName;
    int mWidth = 0;
    int mHeight = 0;
    std::shared_ptr<const BundleFile> mFile;
    std::string_view mBytes;
};

}  // namespace Quillory
