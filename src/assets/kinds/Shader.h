#pragma once

#include "assets/bundle/AssetObject.h"

namespace Quillory {

/// How a surface is drawn. In a bundle its name stands in the first line, the text follows.
class Shader : public Tracked {
public:
    static constexpr std::string_view kAssetKind = "shader";

    explicit Shader(const AssetSource& source);

    /// "Unlit/Texture"
    const std::string& Name() const { return mName; }
    std::string_view Text() const { return mText; }

private:
    std::string mName;
    std::shared_ptr<const BundleFile> mFile;
    std::string_view mText;
};

}  // namespace Quillory
