#pragma once

#include "engine/content/AssetObject.h"

namespace Quillory {

/// Text, or other data that the game parses itself.
class TextAsset {
public:
    static constexpr std::string_view kAssetKind = "text";

    explicit TextAsset(const AssetSource& source) : mFile(source.file), mBytes(source.bytes) {}

    /// Returns the content, which is valid as long as the asset exists.
    std::string_view Bytes() const { return mBytes; }

private:
    std::shared_ptr<const void> mFile;
    std::string_view mBytes;
};

}  // namespace Quillory
