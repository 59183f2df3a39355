/*
 * Puts sprites, textures and materials on UI images and sprite renderers, and converts colours and
 * strings to and from text formats. The setters that take a path load through LoadPermanently, and
 * the widget keeps its current picture if the load fails. SetImage for an Image fills the override
 * slot and clears the regular one, so CheckImageMaterial looks at both. Atlas materials are found
 * through the texture's name alone. ImageHelperState, held by Runtime, carries the fallback
 * renderer material from call to call.
 */
#include "ui/framework/helpers/ImageHelpers.h"

#include <charconv>

#include "assets/Assets.h"
#include "core/lua/LuaManager.h"
#include "core/managers/Manager.h"
#include "core/strings/ParseNumber.h"
#include "core/strings/StringFunctions.h"
#include "core/strings/Utf16.h"
#include "engine/base/Runtime.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/graphics/RawImage.h"
#include "engine/ui/widgets/Button.h"
#include "ui/framework/effects/MaterialExtension.h"
#include "ui/framework/effects/UIGraphicExtension.h"

namespace Quillory {

namespace {

/// Loads an asset and never releases it, so that repeatedly shown icons are only loaded once.
template <class T>
std::shared_ptr<T> LoadPermanently(const std::string& path) {
    auto asset = path.empty() ? nullptr : AssetPaths::Load<T>(path);
    if (asset && Assets::IsFileExist(path)) Assets::Load(path);
    return asset;
}

/// Sets the image's override sprite. Returns false if the image or the sprite doesn't exist.
bool ShowAsOverride(Image* image, const std::string& path) {
    const auto sprite = image ? LoadPermanently<Sprite>(path) : nullptr;
    // If the sprite is already the override, nothing is set, but the result is still true, so
    // SetImageNativeSize goes on to resize the image.
    if (!sprite || sprite.get() == image->OverrideSprite().Get()) return sprite != nullptr;
    image->SetOverrideSprite(sprite);
    image->SetSprite(nullptr);
    return true;
}

// Needs at least three pieces and reads only the first three, so callers may pass a longer rest of
// the string.
Vector3 ParseVector3(std::span<const std::string_view> pieces) {
    Vector3 vector;
    for (int i = 0; i < 3; ++i) {
        const auto number = ParseDecimal<float>(pieces[i]);
        if (!number) throw Error(Format("\"{0}\" isn't a number", pieces[i]));
        vector[i] = *number;
    }
    return vector;
}

/// Returns the name of the sprite's atlas, or an empty string if its texture isn't an atlas.
std::string AtlasNameOf(const Sprite* sprite) {
    const Texture* texture = sprite ? sprite->GetTexture() : nullptr;
    return texture && texture->Name().find("atlas_") != std::string::npos ? texture->Name() : "";
}

// Returns a new copy on each call, so changes to a graphic's grey material don't reach the shared
// asset. Returns null if the asset can't be loaded.
std::shared_ptr<Material> NewGrayMaterial() {
    const auto gray = LoadPermanently<Material>("Material/Gray");
    return gray ? std::make_shared<Material>(*gray) : nullptr;
}

std::string SpriteTags(std::string_view text, std::string_view attributes) {
    std::string tags;
    for (size_t start = 0, end = 0; start < text.size(); start = end) {
        // Bytes of the form 10xxxxxx continue a UTF-8 character, so they stay with the byte before
        // them. For "5é" (bytes 35 C3 A9), the first pass takes one byte and the second takes two,
        // which gives two tags.
        for (++end; end < text.size() && (text[end] & 0xC0) == 0x80;) ++end;
        tags += Format("<sprite name=\"{0}\"{1}>", text.substr(start, end - start), attributes);
    }
    return tags;
}

}  // namespace

void SetImage(Image* image, const std::string& filePath) {
    ShowAsOverride(image, filePath);
}

void SetImage(SpriteRenderer* renderer, const std::string& filePath) {
    if (const auto sprite = renderer ? LoadPermanently<Sprite>(filePath) : nullptr) renderer->sprite = sprite;
}

void SetImage(RawImage* image, const std::string& filePath) {
    if (const auto texture = image ? LoadPermanently<Texture>(filePath) : nullptr) image->SetTexture(texture);
}

void SetImage(SceneObject* object, const std::string& filePath) {
    if (object) SetImage(object->GetComponent<RawImage>(), filePath);
}

void SetSingleImage(Image* image, const std::string& filePath) {
    if (const auto sprite = image ? LoadPermanently<Sprite>(filePath) : nullptr) image->SetSprite(sprite);
}

void SetImageAndFitSize(Image* image, const std::string& filePath) {
    const auto sprite = image ? LoadPermanently<Sprite>(filePath) : nullptr;
    if (!sprite) return;
    image->SetSprite(sprite);
    if (image->Type() != ImageType::Simple) return;
    for (const Axis axis : kAxes) image->Rectangle().SetSize(axis, Along(sprite->Size(), axis));
}

void SetImageNativeSize(Image* image, const std::string& filePath, float fScale) {
    if (!ShowAsOverride(image, filePath)) return;
    // Must come first, since the next line scales the current size: without it, a second call with
    // 0.5 would halve the image again. A sprite of 100 x 60 ends up as 50 x 30 each time.
    image->SetNativeSize();
    image->Rectangle().SetSizeDelta(image->Rectangle().Size() * fScale);
}

void SetImageWithScaleAndPos(Image* image, const std::string& iconPath) {
    if (!image || iconPath.empty()) return;
    const auto pieces = SplitFields(iconPath, '|');
    SetImage(image, std::string(pieces[0]));
    image->SetNativeSize();
    // With any other number of fields, only the sprite and the size are set. "icon|10|20|0|2|2|1"
    // has 7 fields: the position becomes (10, 20, 0) and the scale (2, 2, 1).
    if (pieces.size() != 4 && pieces.size() != 7) return;
    image->GetTransform().SetLocalPosition(ParseVector3(std::span(pieces).subspan(1)));
    if (pieces.size() == 7) image->GetTransform().SetLocalScale(ParseVector3(std::span(pieces).subspan(4)));
}

void SetWeaponImage(const std::string& iconPathAndPosition, Image* Img_weaponIcon, Image* Img_weaponShadow,
                    bool setNative) {
    const auto pieces = SplitFields(iconPathAndPosition, '|');
    for (Image* image : {Img_weaponIcon, Img_weaponShadow}) {
        if (!image) continue;
        if (iconPathAndPosition.empty()) {
            // With a scale of 0, the image is invisible.
            image->GetTransform().SetLocalScale({});
        } else if (pieces.size() == 4) {
            SetImage(image, std::string(pieces[0]));
            if (setNative) image->SetNativeSize();
            image->GetTransform().SetLocalPosition(ParseVector3(std::span(pieces).subspan(1)));
            // Shows the image again if an earlier empty string set its scale to 0.
            image->GetTransform().SetLocalScale(Vector3::One());
        }
    }
}

void SetSpriteRender(Transform* transform, const std::string& res) {
    if (transform) SetImage(transform->Object().GetComponent<SpriteRenderer>(), res);
}

void SetImageRoatationZ(Image* image, float eularValue) {
    if (!image) return;
    const Vector3 angles = image->GetTransform().EulerAngles();
    image->GetTransform().SetEulerAngles({angles.x, angles.y, eularValue});
}

void SetImageColor(Image* image, float r, float g, float b, float a) {
    if (image) image->SetColor({r, g, b, a});
}

std::shared_ptr<Material> GetSpriteMaterial(const Sprite* sprite) {
    const std::string atlas = AtlasNameOf(sprite);
    if (atlas.empty()) return nullptr;
    // The folder is the atlas name up to its first hyphen, or the whole name if it has none:
    // "atlas_icons-2" gives "Atlas/atlas_icons/atlas_icons-2_mat".
    return LoadPermanently<Material>(Format("Atlas/{0}/{1}_mat", atlas.substr(0, atlas.find('-')), atlas));
}

// Also falls back if the sprite is in an atlas whose material can't be loaded. The fallback is
// created on first use and then shared by later callers until it is released.
std::shared_ptr<Material> GetMaterialForSpriteRenderer(const Sprite* sprite) {
    if (auto atlasMaterial = GetSpriteMaterial(sprite)) return atlasMaterial;
    auto& fallback = Runtime::State<ImageHelperState>().defaultSpriteRendererMat;
    if (!fallback) fallback = std::make_shared<Material>(std::string("Common/Sprites/Default"));
    return fallback;
}

void ReleaseDefaultSpriteRendererMaterial() {
    // Drops only the state's reference. Callers that still hold the pointer keep the material
    // alive, and the next fallback creates a new one.
    Runtime::State<ImageHelperState>().defaultSpriteRendererMat = nullptr;
}

void CheckImageMaterial(Image& image) {
    const Sprite* sprite = image.GetSprite() ? image.GetSprite().Get() : image.OverrideSprite().Get();
    if (!sprite) return;
    const std::string atlas = AtlasNameOf(sprite);
    const Material* own = image.OwnMaterial().Get();
    // Without an atlas, this tells whether the image still has some atlas material. For a sprite
    // in "atlas_icons", the material "atlas_icons_mat" matches and stays. For a sprite outside an
    // atlas, the same material is removed, while a custom one is kept.
    const bool named = own && own->Name().find(atlas.empty() ? "atlas_" : atlas) != std::string::npos;
    if (atlas.empty() && named) image.SetMaterial(nullptr);
    if (const auto atlasMaterial = named ? nullptr : GetSpriteMaterial(sprite)) {
        UIGraphicExtension::ChangeAtlasMaterial(&image, atlasMaterial);
    }
}

void ConvertMaterial(Image& image, Material& tmp) {
    // The keywords must be read before SetMaterial replaces the material they come from. Modes
    // already enabled in tmp stay on.
    for (const char* keyword : MaterialExtension::kAtlasModes) {
        if (image.GetMaterial().IsKeywordEnabled(keyword)) tmp.EnableKeyword(keyword);
    }
    image.SetMaterial(&tmp);
}

void SetImgGray(Component* object, bool gray) {
    if (auto* graphic = dynamic_cast<Graphic*>(object)) UIGraphicExtension::SetGray(graphic, gray);
}

void SetImageGrayFx(Graphic& graphic) {
    if (const auto gray = NewGrayMaterial()) graphic.SetMaterial(gray);
}

void SetImageOriginalFx(Graphic* graphic) {
    if (graphic) graphic->SetMaterial(nullptr);
}

void SetImageGrayChild(SceneObject* object, bool bState) {
    if (!object) return;
    const auto images = object->GetComponentsInChildren<Image>(/*withInactive=*/true);
    Runtime::State<ImageHelperState>().imgList.assign(images.begin(), images.end());
    const auto gray = bState ? NewGrayMaterial() : nullptr;
    // If the grey copy can't be created, the loop below still runs and gives the images the
    // default material. Otherwise they all share one copy.
    if (bState && !gray) Debug::LogError("gray is null");
    for (Image* image : images) image->SetMaterial(gray);
}

void SetButtonState(Button* button, bool bEnable) {
    if (!button) return;
    button->SetInteractable(bEnable);
    // Enabling the button resets the materials of its images, so custom ones are lost, too.
    SetImageGrayChild(&button->Object(), !bEnable);
}

// Windows that close during a battle call this function. So it doesn't return free memory to the system: the next
// frames would have to request it again, which takes up to 30 ms.
void CleanUnUsedUIMat(bool isDestroyCacheMat) {
    UIGraphicExtension::ClearMaterialCache(isDestroyCacheMat);
    if (auto* scripts = Manager::Get<LuaManager>()) scripts->LuaGC();
}

std::string ColorToHex(Color32 color) {
    return Format("#{0:X2}{1:X2}{2:X2}{3:X2}", color.r, color.g, color.b, color.a);
}

void GetColorRGBFrom16Format(std::string_view value, Color& color) {
    if (value.size() != 6) return;
    uint32_t number = 0;
    // from_chars stops at the first character that isn't a hex digit, so the end pointer shows
    // whether all six were read. For "12G456", it stops after two.
    if (std::from_chars(value.data(), value.data() + 6, number, 16).ptr != value.data() + 6) {
        throw Error(Format("\"{0}\" isn't a colour", value));
    }
    // For "FF8000", the shifts 16, 8 and 0 give 255, 128 and 0, so the colour becomes about (1,
    // 0.502, 0).
    const auto channel = [&](int shift) { return static_cast<float>(number >> shift & 0xFF) / 255; };
    color = {channel(16), channel(8), channel(0), color.a};
}

std::string StrToSprite(std::string_view str, Color32 color) {
    return SpriteTags(str, " color=" + ColorToHex(color));
}

std::string StrToSprite(std::string_view str) {
    return SpriteTags(str, "");
}

}  // namespace Quillory
