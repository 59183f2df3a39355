#include "ui/framework/helpers/ImageHelpers.h"

#include "engine/base/NotBuiltYet.h"
#include "engine/scene/Scenes.h"
#include "ui/framework/visibility/UIGraphicExtension.h"

namespace Quillory::Util {

void SetImageGrayChild(SceneObject*, bool) {
    NotBuiltYet("Util::SetImageGrayChild");
}

void CleanUnUsedUIMat() {
    UIGraphicExtension::ClearMaterialCache(false);
    Scenes::ReleaseFreeMemory();
}

}  // namespace Quillory::Util
