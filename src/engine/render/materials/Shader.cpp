/*
 * Finds shaders by name and parses their text on demand. `Find` tries the assets first and falls
 * back to the built-in shaders, which are cached. The first call of `Parsed` also fills the
 * property IDs, keyword IDs and fingerprint, which stay empty or zero until then and after a
 * failure.
 */
#include "engine/render/materials/Shader.h"

#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/content/Resources.h"
#include "engine/shading/BuiltInShaders.h"
#include "engine/shading/ParsedShader.h"

namespace Quillory {

namespace {

struct BuiltInShaderCache {
    std::map<std::string, std::shared_ptr<Shader>, std::less<>> byName;
};

}  // namespace

Shader::Shader(const AssetSource& source) : SharedAsset(source.bytes.substr(0, source.bytes.find('\n'))) {
    // Skips the name and its line break. If the file has no line break, all of it is the name, and
    // `min` keeps the start within the file, because `substr` throws beyond the end.
    mText = source.bytes.substr(std::min(Name().size() + 1, source.bytes.size()));
}

std::shared_ptr<Shader> Shader::Find(const std::string& name) {
    auto shader = AssetPaths::Load<Shader>("Shader/" + name);
    return shader ? shader : FindBuiltIn(name);
}

const std::shared_ptr<Shader>& Shader::FindBuiltIn(std::string_view name) {
    auto& byName = Runtime::State<BuiltInShaderCache>().byName;
    if (const auto known = byName.find(name); known != byName.end()) return known->second;
    const std::string_view text = BuiltInShaders::Text(name);
    // An unknown name is stored as null, so its text isn't looked up again. A map doesn't move its
    // elements, so the returned reference stays valid when others are added.
    return byName[std::string(name)] = text.empty() ? nullptr : std::make_shared<Shader>(name, std::string(text));
}

std::shared_ptr<Shader> Shader::FromResources(const std::string& name) {
    auto text = Resources::Text(name);
    return text ? std::make_shared<Shader>(name, std::move(*text)) : nullptr;
}

const ParsedShader* Shader::Parsed() const {
    // The flag is set before parsing, so broken text is tried and logged once. Later calls return
    // the null pointer.
    if (std::exchange(mHasTriedParsing, true)) return mParsedShader.get();
    try {
        mParsedShader = std::make_shared<ParsedShader>(ParsedShader::Parse(mText));
    } catch (const Error& error) {
        Debug::LogError("The shader {0} is broken: {1}", Name(), error.what());
        return nullptr;
    }
    // The IDs must keep the order of the properties: `DefaultOf` uses the position of an ID as the
    // index of its property.
    for (const ShaderProperty& property : mParsedShader->properties) mPropertyIds.emplace_back(property.name);
    mKeywordIds.assign(mParsedShader->keywords.begin(), mParsedShader->keywords.end());
    // Shaders with the same text share their compiled programs, which are found by this value.
    mFingerprint = std::hash<std::string>()(mText);
    return mParsedShader.get();
}

const Vector4* Shader::DefaultOf(PropertyId id) const {
    if (!Parsed()) return nullptr;
    const auto found = std::ranges::find(mPropertyIds, id);
    return found == mPropertyIds.end() ? nullptr
                                       : &mParsedShader->properties[size_t(found - mPropertyIds.begin())].default_;
}

REGISTER_ASSET(Shader)

}  // namespace Quillory
