#pragma once

#include "engine/content/AssetObject.h"

namespace Quillory {

/// Text, or other data that the game parses itself.
class TextAsset {
public:
    static constexpr std::string_view kAssetKind = "text";

    explicit TextAsset(const AssetSource& source) : mFile(source.file), mBytes(source.bytes) {}

    /// Valid as long as the asset is held.
    std::string_view Bytes() const { return mBytes; }

private:
    std::shared_ptr<const void> mFile;
    std::string_view mBytes;
};

}  // namespace Quillory
