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

// Pictures and materials for widgets, by asset path. Without the widget, a path or its asset, nothing happens. What is
// loaded here stays loaded.

struct ImageHelperState {
    /// The images that `SetImageGrayChild` last found.
    std::vector<Ref<Image>> imgList;
    std::shared_ptr<Material> defaultSpriteRendererMat;
};

/// Sets the image's override sprite, and clears its own one.
void SetImage(Image* image, const std::string& filePath);
void SetImage(SpriteRenderer* renderer, const std::string& filePath);
void SetImage(RawImage* image, const std::string& filePath);
/// Sets the picture of the object's raw image.
void SetImage(SceneObject* object, const std::string& filePath);
/// These two set the image's own sprite.
void SetSingleImage(Image* image, const std::string& filePath);
void SetImageAndFitSize(Image* image, const std::string& filePath);
void SetImageNativeSize(Image* image, const std::string& filePath, float fScale);
/// Reads "path", "path|x|y|z" or "path|x|y|z|sx|sy|sz". Like the next, it throws `Error` for a piece that is no number.
void SetImageWithScaleAndPos(Image* image, const std::string& iconPath);
/// Reads "path|x|y|z"; an empty text hides the icons by their scale.
void SetWeaponImage(const std::string& iconPathAndPosition, Image* Img_weaponIcon, Image* Img_weaponShadow,
                    bool setNative);
void SetSpriteRender(Transform* transform, const std::string& res);
void SetImageRoatationZ(Image* image, float eularValue);
void SetImageColor(Image* image, float r, float g, float b, float a);

/// The material of the sprite's atlas; none for a sprite that lies on no atlas.
std::shared_ptr<Material> GetSpriteMaterial(const Sprite* sprite);
std::shared_ptr<Material> GetMaterialForSpriteRenderer(const Sprite* sprite);
void ReleaseDefaultSpriteRendererMaterial();
/// Makes the material that of the sprite's atlas, or none.
void CheckImageMaterial(Image& image);
/// Gives the image `tmp`, with the atlas modes of its present material switched on.
void ConvertMaterial(Image& image, Material& tmp);
void SetImgGray(Component* object, bool gray);
/// Greying and restoring drops the graphic's own material.
void SetImageGrayFx(Graphic& graphic);
void SetImageOriginalFx(Graphic* graphic);
void SetImageGrayChild(SceneObject* object, bool bState);
/// Enables or disables a button; a disabled one is grey.
void SetButtonState(Button* button, bool bEnable);
void CleanUnUsedUIMat(bool isDestroyCacheMat = false);

/// The colour as "#RRGGBBAA".
std::string ColorToHex(Color32 color);
/// Reads "RRGGBB"; another length leaves the colour alone. Throws `Error` for what is no such number.
void GetColorRGBFrom16Format(std::string_view value, Color& color);
/// Writes a text with sprites: a sprite tag for each character.
std::string StrToSprite(std::string_view str, Color32 color);
std::string StrToSprite(std::string_view str);

}  // namespace Quillory
