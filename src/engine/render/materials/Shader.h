#pragma once

#include "engine/render/materials/ShaderValues.h"

namespace Quillory {

struct ShaderForm;

/// How a surface is drawn, or what a compute pass does. Its name is like "Unlit/Texture"; in a bundle that stands in
/// the first line, and the text follows.
class Shader : public SharedAsset {
public:
    static constexpr std::string_view kAssetKind = "shader";

    static constexpr int32_t kAnyDetail = 1000;

    /// Its own limit, beside that of all shaders.
    int32_t maximumLOD = kAnyDetail;

    explicit Shader(const AssetSource& source);
    Shader(std::string_view name, std::string text) : SharedAsset(name), mText(std::move(text)) {}

    /// The asset "Shader/NAME", else the engine's own; none when there is neither.
    static std::shared_ptr<Shader> Find(const std::string& name);
    static const std::shared_ptr<Shader>& Own(std::string_view name);
    /// Out of the program's `Resources`, read anew with each call; none when there is no such text.
    static std::shared_ptr<Shader> FromResources(const std::string& name);

    std::string_view Text() const { return mText; }
    /// None, and one error line, for a broken text.
    const ShaderForm* Form() const;
    /// None when it declares no such property.
    const Vector4* DefaultOf(PropertyId id) const;

    /// These three are there once the form is. The lists are in its order; equal texts have equal fingerprints.
    const std::vector<PropertyId>& PropertyIds() const { return mPropertyIds; }
    const std::vector<PropertyId>& KeywordIds() const { return mKeywordIds; }
    size_t Fingerprint() const { return mFingerprint; }

private:
    std::string mText;
    mutable bool mParsed = false;
    mutable std::shared_ptr<const ShaderForm> mForm;
    mutable std::vector<PropertyId> mPropertyIds, mKeywordIds;
    mutable size_t mFingerprint = 0;
};

}  // namespace Quillory
