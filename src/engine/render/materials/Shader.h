#pragma once

#include "engine/render/materials/ShaderValues.h"

namespace Quillory {

struct ParsedShader;

/// The source of a shader that draws surfaces or computes data. Its name looks like "Unlit/Texture". In a bundle, the
/// first line is the name, and the source follows.
class Shader : public SharedAsset {
public:
    static constexpr std::string_view kAssetKind = "shader";

    static constexpr int32_t kAnyDetail = 1000;

    /// Maximum level of detail of this shader. `ShaderGlobals::maximumLOD` limits all shaders.
    int32_t maximumLOD = kAnyDetail;

    explicit Shader(const AssetSource& source);
    Shader(std::string_view name, std::string text) : SharedAsset(name), mText(std::move(text)) {}

    /// Returns the asset "Shader/NAME" or, if there is none, the built-in shader. Null if neither exists.
    static std::shared_ptr<Shader> Find(const std::string& name);
    static const std::shared_ptr<Shader>& FindBuiltIn(std::string_view name);
    /// Loads a shader from the program's `Resources`. Reads the file again with each call. Returns null if it doesn't
    /// exist.
    static std::shared_ptr<Shader> FromResources(const std::string& name);

    std::string_view Text() const { return mText; }
    /// Returns the parsed text. If it is invalid, returns null, and logs an error the first time.
    const ParsedShader* Parsed() const;
    /// Returns null if the shader doesn't declare this property.
    const Vector4* DefaultOf(PropertyId id) const;

    /// `PropertyIds` and `KeywordIds` return the IDs of `ParsedShader::properties` and `ParsedShader::keywords`.
    /// Shaders with the same text have the same `Fingerprint`. Call `Parsed` before using these functions.
    const std::vector<PropertyId>& PropertyIds() const { return mPropertyIds; }
    const std::vector<PropertyId>& KeywordIds() const { return mKeywordIds; }
    size_t Fingerprint() const { return mFingerprint; }

private:
    std::string mText;
    mutable bool mHasTriedParsing = false;
    mutable std::shared_ptr<const ParsedShader> mParsedShader;
    mutable std::vector<PropertyId> mPropertyIds, mKeywordIds;
    mutable size_t mFingerprint = 0;
};

}  // namespace Quillory
