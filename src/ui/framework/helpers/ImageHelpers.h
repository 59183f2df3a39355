#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Ref.h"
#include "engine/math/Color.h"

namespace Quillory {

class Button;
class Component;
class Graphic;
class Image;
class Material;
class RawImage;
class SceneObject;
class Sprite;
class SpriteRenderer;
class Transform;

// Functions that set the images and materials of widgets by asset path. They do nothing if the widget, the path or the
// asset is missing. Assets loaded here are never released.

struct ImageHelperState {
    /// The images found by the last call of `SetImageGrayChild`.
    std::vector<Ref<Image>> imgList;
    std::shared_ptr<Material> defaultSpriteRendererMat;
};

/// Sets the image's override sprite and removes its regular one.
void SetImage(Image* image, const std::string& filePath);
void SetImage(SpriteRenderer* renderer, const std::string& filePath);
void SetImage(RawImage* image, const std::string& filePath);
/// Sets the texture of the object's `RawImage`.
void SetImage(SceneObject* object, const std::string& filePath);
/// Sets the image's regular sprite.
void SetSingleImage(Image* image, const std::string& filePath);
/// Sets the image's regular sprite. Also resizes a simple image to the size of the sprite.
void SetImageAndFitSize(Image* image, const std::string& filePath);
/// Sets the image's override sprite, and resizes the image to the sprite's size times `fScale`.
void SetImageNativeSize(Image* image, const std::string& filePath, float fScale);
/// Sets an image from "path", "path|x|y|z" or "path|x|y|z|sx|sy|sz", where the numbers are its local position and
/// scale. Throws `Error` if a number is invalid.
void SetImageWithScaleAndPos(Image* image, const std::string& iconPath);
/// Sets both images from "path|x|y|z", or hides them if the string is empty. If `setNative` is true, also resizes them
/// to the size of the sprite. Throws `Error` if a number is invalid.
void SetWeaponImage(const std::string& iconPathAndPosition, Image* Img_weaponIcon, Image* Img_weaponShadow,
                    bool setNative);
/// Sets the sprite of the object's `SpriteRenderer`.
void SetSpriteRender(Transform* transform, const std::string& res);
/// Sets the image's rotation about the z axis, in degrees.
void SetImageRoatationZ(Image* image, float eularValue);
void SetImageColor(Image* image, float r, float g, float b, float a);

/// Returns the material of the sprite's atlas, or null if the sprite isn't in an atlas.
std::shared_ptr<Material> GetSpriteMaterial(const Sprite* sprite);
/// Returns the material of the sprite's atlas or, if the sprite isn't in an atlas, a default material.
std::shared_ptr<Material> GetMaterialForSpriteRenderer(const Sprite* sprite);
void ReleaseDefaultSpriteRendererMaterial();
/// Makes the image use its sprite's atlas material. If the sprite isn't in an atlas, removes the atlas material.
void CheckImageMaterial(Image& image);
/// Makes the image use the material `tmp`. If the image's current material has shader keywords for sprite atlases
/// enabled, enables them in `tmp`, too.
void ConvertMaterial(Image& image, Material& tmp);
/// Greys out a graphic, or restores its colours.
void SetImgGray(Component* object, bool gray);
/// Replaces the graphic's material with a grey one.
void SetImageGrayFx(Graphic& graphic);
/// Gives the graphic the default material. A custom material that was replaced by `SetImageGrayFx` isn't restored.
void SetImageOriginalFx(Graphic* graphic);
/// Greys out all images on the object and its descendants, or gives them the default material again.
void SetImageGrayChild(SceneObject* object, bool bState);
/// Enables or disables a button. Disabled buttons are greyed out.
void SetButtonState(Button* button, bool bEnable);
/// Empties the cache of UI materials (see `UIGraphicExtension::ClearMaterialCache`).
void CleanUnUsedUIMat(bool isDestroyCacheMat = false);

/// Formats a colour as "#RRGGBBAA".
std::string ColorToHex(Color32 color);
/// Parses "RRGGBB" into `color`, keeping its alpha. Does nothing if the string has a different length. Throws `Error`
/// if a digit is invalid.
void GetColorRGBFrom16Format(std::string_view value, Color& color);
/// Returns rich text that shows each character of `str` as a sprite.
std::string StrToSprite(std::string_view str, Color32 color);
std::string StrToSprite(std::string_view str);

}  // namespace Quillory
