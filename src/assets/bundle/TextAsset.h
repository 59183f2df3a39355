#pragma once

#include "engine/content/AssetObject.h"

namespace Quillory {

/// A text, or any other bytes that the game reads itself.
class TextAsset {
public:
    static constexpr std::string_view kAssetKind = "text";

    explicit TextAsset(const AssetSource& source) : mFile(source.file), mBytes(source.bytes) {}

    /// The bytes, which last as long as the asset is held.
    std::string_view Bytes() const { return mBytes; }

private:
    std::shared_ptr<const void> mFile;
    std::string_view mBytes;
};

}  // namespace Quillory
