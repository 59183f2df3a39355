#include "core/lua/binding/ScriptExport.h"
#include "engine/render/Camera.h"
#include "engine/ui/layout/GridLayout.h"
#include "engine/ui/scroll/ScrollRect.h"
#include "ui/framework/helpers/LayoutHelpers.h"
#include "ui/framework/screen/UILimitScreen.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory {

namespace {

const GridLayout* GridOn(const SceneObject& object) {
    return object.GetComponent<GridLayout>();
}

Vector2 GetUICameraPoint(const Vector3& position) {
    const Vector3 point = need(UIManager::UICamera(), "UI camera").WorldToScreenPoint(position);
    return {point.x, point.y};
}

}  // namespace

SCRIPT_TABLE(Util) {
    exports.Function<&ResetGridLayoutSize>();
    exports.Function<&ResetVerticalLayoutSize>();
    exports.Function<&ResetHorizontalLayoutSize>();
    exports.Function<&SetGridLayoutConstraint>();
    exports.Function<&SetGridLayoutConstraintCount>();
    exports.Function<[](SceneObject& object, int count) {
        SetGridLayoutConstraintCount(object.GetComponent<GridLayout>(), count);
    }>("SetGridLayoutConstraintCount");
    exports.Function<&SetLayOutSpaceing>();
    exports.Function<&GetGridSpace>();
    exports.Function<[](SceneObject& object) { return GetGridSpace(GridOn(object)); }>("GetGridSpace");
    exports.Function<&GetGridPadding>();
    exports.Function<[](SceneObject& object, std::string_view side) { return GetGridPadding(GridOn(object), side); }>(
        "GetGridPadding");
    exports.Function<&ForceRebuildLayoutImmediate>();
    exports.Function<&ForceRebuildAllLayoutImmediate>();
    exports.Function<[](SceneObject& object) {
        if (auto* limit = object.GetComponent<UILimitScreen>()) limit->LimitUI2Screen(object);
    }>("UILimitScreen");

    exports.Function<&SetSizeData>();
    exports.Function<&SetAnchoredPosition>();
    exports.Function<&SetlocalPosition>();
    exports.Function<&SetRectTransformLocalPos>();
    exports.Function<&SetContentPosX>();
    exports.Function<&SetContentPosZ>();
    exports.Function<&SetRectTransfromAnchors>();
    exports.Function<&SetRectPos>();
    exports.Function<&SetRectParent>();
    exports.Function<&SetSiblingIndex>();
    exports.Function<&GetSizeDeltaWidth>();
    exports.Function<[](SceneObject& object) { return GetSizeDeltaWidth(RectTransform::Of(object.GetTransform())); }>(
        "GetSizeDeltaWidth");
    exports.Function<&GetSizeDeltaHeight>();
    exports.Function<[](SceneObject& object) { return GetSizeDeltaHeight(RectTransform::Of(object.GetTransform())); }>(
        "GetSizeDeltaHeight");
    exports.Function<&GetRectTfWidth>();
    exports.Function<&GetAnchoredPositionY>();
    exports.Function<&GetUICameraPoint>();
    exports.Function<&SetTipsPopPosition>();
    exports.Function<&UIOffsetWidth>();

    exports.Function<&AddCanvas>();
    exports.Function<&RemoveCanvas>();
    exports.Function<&SetCanvasSortOrder>();
    exports.Function<&GetCanvasSortOrder>();
    exports.Function<Overload<void(Transform*, float)>(&SetCanvasGroupAlpha)>();
    exports.Function<Overload<void(SceneObject*, float)>(&SetCanvasGroupAlpha)>();
    exports.Function<&SetCanvasScaler>();
    exports.Function<&SetScrollViewPos>();
}

}  // namespace Quillory
