#include "core/lua/binding/ScriptExport.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/graphics/RawImage.h"
#include "engine/ui/widgets/Button.h"
#include "ui/framework/helpers/ImageHelpers.h"

namespace Quillory {

SCRIPT_TABLE(Util) {
    exports.Function<Overload<void(Image*, const std::string&)>(&SetImage)>();
    exports.Function<Overload<void(SpriteRenderer*, const std::string&)>(&SetImage)>();
    exports.Function<Overload<void(RawImage*, const std::string&)>(&SetImage)>();
    exports.Function<Overload<void(SceneObject*, const std::string&)>(&SetImage)>();
    exports.Function<&SetSingleImage>();
    exports.Function<&SetImageNativeSize>();
    exports.Function<&SetImageAndFitSize>();
    exports.Function<&SetImageWithScaleAndPos>();
    exports.Function<&SetWeaponImage>();
    exports.Function<&SetImageRoatationZ>();
    exports.Function<&SetImageColor>();
    // Textures can't be converted to sprites. Scripts that call this function receive nil.
    exports.Function<[](Texture*) { return static_cast<Sprite*>(nullptr); }>("Texture2dToSprite");
    exports.Function<&GetSpriteMaterial>();
    exports.Function<&ConvertMaterial>();
    exports.Function<&SetImageGrayFx>();
    exports.Function<&SetImageOriginalFx>();
    exports.Function<&SetImageGrayChild>();
    exports.Function<&SetButtonState>();
    exports.GameStateProperty<&ImageHelperState::imgList>();
}

}  // namespace Quillory
