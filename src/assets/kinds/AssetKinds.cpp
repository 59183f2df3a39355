/*
 * Turns the bytes of bundle entries into assets. Textures, sounds and shaders keep views into
 * these bytes, and hold the file so that the views stay valid. A sprite copies its record and
 * loads its texture from the same bundle. Templates are parsed into objects of their own, which
 * `SharedAsset` wraps.
 */
#include "assets/bundle/AssetBundle.h"
#include "assets/kinds/AudioClip.h"
#include "assets/kinds/Shader.h"
#include "assets/kinds/Sprite.h"
#include "assets/kinds/TemplateAsset.h"
#include "assets/kinds/TextAsset.h"
#include "engine/base/Error.h"

namespace Quillory {

namespace {

/// Takes the numbers ahead of a file off its bytes.
template <class Header>
Header TakeHeader(std::string_view& bytes) {
    Header header;
    // Advances the caller's view: of 108 bytes with an 8-byte header, 100 remain. The copy is
    // needed because the bytes may not be aligned for `Header`.
    if (bytes.size() < sizeof header) throw Error("cut short");
    std::memcpy(&header, bytes.data(), sizeof header);
    bytes.remove_prefix(sizeof header);
    return header;
}

/// An object that others may share.
template <class T>
class SharedAsset final : public AssetObject {
public:
    // The base class is initialized first, so it gets the pointer before `value` is moved.
    SharedAsset(std::string_view name, std::shared_ptr<const T> value)
        : AssetObject(kAssetClass<T>, const_cast<T*>(value.get()), name), mValue(std::move(value)) {}

private:
    std::shared_ptr<const T> mValue;
};

// If `Parse` returns null, passes the null on instead of throwing.
template <class T>
std::shared_ptr<AssetObject> ParseShared(const AssetSource& source) {
    auto value = T::Parse(source.bytes, std::string(source.name));
    return value ? std::make_shared<SharedAsset<T>>(source.title, std::move(value)) : nullptr;
}

}  // namespace

Texture::Texture(const AssetSource& source) : mName(source.title), mFile(source.file), mBytes(source.bytes) {
    const auto header = TakeHeader<Header>(mBytes);
    // Checked while still unsigned, so both casts to `int` fit. Exactly 65536 is allowed.
    if (header.width > kLongest || header.height > kLongest) throw Error("a picture of impossible size");
    mWidth = static_cast<int>(header.width);
    mHeight = static_cast<int>(header.height);
}

Sprite::Sprite(const AssetSource& source) : mName(source.title) {
    const auto info = ReadRecord<SpriteInfo>(source.bytes, std::string(source.name));
    if (!info) throw Error("no sprite");
    mInfo = *info;
    mTexture = source.bundle.LoadAsset(mInfo.texture, &kAssetClass<Texture>);
    // `GetTexture` relies on this, as it dereferences `mTexture` unchecked.
    if (!mTexture) throw Error("its picture " + mInfo.texture + " is missing");
}

Shader::Shader(const AssetSource& source) : mFile(source.file) {
    // Without a line break, `find` returns the maximum value, so the limit makes everything the
    // name and leaves the text empty. For "Unlit/Texture\nabc", `end` is 13 and the text starts at
    // 14.
    const size_t end = std::min(source.bytes.find('\n'), source.bytes.size());
    mName = source.bytes.substr(0, end);
    mText = source.bytes.substr(std::min(end + 1, source.bytes.size()));
}

AudioClip::AudioClip(const AssetSource& source) : mName(source.title), mFile(source.file), mBytes(source.bytes) {
    mLength = TakeHeader<Header>(mBytes).length;
    // NaN would pass the comparison with 0, so it needs `isfinite`.
    if (!std::isfinite(mLength) || mLength < 0) throw Error("a sound of impossible length");
}

std::shared_ptr<AssetObject> AssetReader<ObjectTemplate>::Make(const AssetSource& source) {
    return ParseShared<ObjectTemplate>(source);
}

std::shared_ptr<AssetObject> AssetReader<SceneTemplate>::Make(const AssetSource& source) {
    return ParseShared<SceneTemplate>(source);
}

REGISTER_ASSET(TextAsset)
REGISTER_ASSET(Texture)
REGISTER_ASSET(Sprite)
REGISTER_ASSET(Shader)
REGISTER_ASSET(AudioClip)
REGISTER_ASSET(ObjectTemplate)
REGISTER_ASSET(SceneTemplate)

}  // namespace Quillory
