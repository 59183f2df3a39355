#pragma once

#include "engine/content/AssetRef.h"

namespace Quillory {

/// How a surface is drawn, or what a compute pass does. Its name is like "Unlit/Texture"; in a bundle that stands in
/// the first line, and the text follows.
class Shader : public SharedAsset {
public:
    static constexpr std::string_view kAssetKind = "shader";

    explicit Shader(const AssetSource& source);
    Shader(std::string_view name, std::string text) : SharedAsset(name), mText(std::move(text)) {}

    /// The asset "Shader/NAME"; none when there is none.
    static std::shared_ptr<Shader> Find(const std::string& name);

    std::string_view Text() const { return mText; }

private:
    std::string mText;
};

}  // namespace Quillory
