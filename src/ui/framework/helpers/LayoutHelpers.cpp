#include "ui/framework/helpers/LayoutHelpers.h"

#include "engine/application/Screen.h"
#include "engine/ui/RectTransform.h"

namespace Quillory::Util {

void InitObjRectTransform(SceneObject* object, bool renderOutsideSafeArea) {
    auto* rect = object ? object->GetComponent<RectTransform>() : nullptr;
    if (!rect) return;
    const auto width = float(Screen::Width());
    const Rect area = renderOutsideSafeArea ? Rect{0, 0, width, 0} : Screen::SafeArea();
    rect->SetAnchors({area.x / width, 0}, {(area.x + area.width) / width, 1});
    rect->SetOffsets({}, {});
    object->GetTransform().SetLocalScale(Vector3::One());
    rect->SetAnchoredPosition3D({});
}

}  // namespace Quillory::Util
