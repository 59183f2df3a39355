/*
 * Resizes, places and stretches UI rectangles, and adjusts grids, line layouts, canvases and
 * canvas groups for callers that often hold only an object or a transform. Components are looked
 * up anew in each call, and nothing is remembered between calls. The resize functions compute a
 * size once from the current children, so they have to be called again after children are added,
 * removed or hidden. Placement next to another rectangle copies its world position first and then
 * adds an offset in anchored coordinates. SwitchTransform is the one function that acts later,
 * through a coroutine.
 */
#include "ui/framework/helpers/LayoutHelpers.h"

#include "core/managers/Manager.h"
#include "core/tasks/CoroutineManager.h"
#include "core/util/LogFunctions.h"
#include "engine/application/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/LayoutRebuilder.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/layout/GridLayout.h"
#include "engine/ui/layout/LineLayouts.h"
#include "engine/ui/pointer/GraphicRaycaster.h"
#include "engine/ui/scroll/ScrollRect.h"

namespace Quillory {

namespace {

RectTransform* RectangleOf(const SceneObject* object) {
    return object ? RectTransform::Of(object->GetTransform()) : nullptr;
}

void SetLocalAlong(Transform& transform, float Vector3::*axis, float value) {
    Vector3 position = transform.LocalPosition();
    position.*axis = value;
    transform.SetLocalPosition(position);
}

/// Returns the number of columns and rows that the grid needs for the given number of children.
Vector2 GridDimensions(const GridLayout& grid, float children) {
    // The constraint sets the number of columns or rows. A flexible grid has as many columns as fit into its width.
    float constrained = static_cast<float>(grid.ConstraintCount());
    if (grid.Constraint() == GridConstraint::Flexible) {
        // A row of n cells has only n - 1 spacings, so one spacing is added to the room before it
        // is divided by cell plus spacing. With a width of 320, no padding, cells of 100 and a
        // spacing of 10, that is 330 / 110 = 3 columns.
        const float room = grid.Spacing().x + grid.Rectangle().Size().x - grid.Padding().Sum(Axis::Horizontal);
        const float step = grid.CellSize().x + grid.Spacing().x;
        constrained = step == 0 ? 1 : std::trunc(room / step);
    }
    // A constraint count of 0 or a grid narrower than one cell counts as 1, which keeps the
    // division below valid.
    constrained = std::max(constrained, 1.0f);

    // Seven children in 3 columns need 7 / 3, rounded up to 3 rows. If the constraint fixes the
    // rows instead, the same formula gives the columns.
    const float needed = std::ceil(children / constrained);
    return grid.Constraint() == GridConstraint::Rows ? Vector2{needed, constrained} : Vector2{constrained, needed};
}

/// Resizes a layout to fit its visible children. If `resetPosition` is true, also moves it to 0 along its direction.
void ResetLineSize(LineLayout* line, bool resetPosition) {
    if (!line) return;
    const Axis axis = line->Direction();
    const std::vector<Transform*>& children = line->GetTransform().Children();
    float total = line->Padding().Sum(axis);
    for (const Transform* child : children) {
        const RectTransform* rect = RectTransform::Of(*child);
        // If the layout or one of its parents is inactive, no child counts and only the padding
        // remains. ResetGridLayoutSize tests ActiveSelf instead, so it still counts such children.
        if (!rect || !child->Object().ActiveInHierarchy()) continue;
        // Only the last child has no spacing after it. If it is hidden, the layout is too long by one spacing.
        const float spacing = child == children.back() ? 0 : line->Spacing();
        // Three children of 50 with a spacing of 5 and a total padding of 10 give 10 + 55 + 55 +
        // 50 = 170.
        total += Along(rect->SizeDelta(), axis) + spacing;
    }

    Vector2 size = line->Rectangle().SizeDelta();
    Along(size, axis) = total;
    line->Rectangle().SetSizeDelta(size);
    if (resetPosition) SetLocalAlong(line->GetTransform(), axis == Axis::Horizontal ? &Vector3::x : &Vector3::y, 0);
}

// Continues after the caller has returned, so it holds Refs and tests them after the wait: either
// object may be destroyed in between. It copies the position and size that the target has in the
// next frame, not those at the time of the call.
Routine FollowNextFrame(Ref<RectTransform> target, Ref<Transform> follower) {
    co_await NextFrame{};
    if (!target || !follower) co_return;
    follower->SetPosition(target->GetTransform().Position());
    if (RectTransform* rect = RectTransform::Of(*follower)) rect->SetSizeDelta(target->Size());
}

void PlaceAtOffset(RectTransform& rect, const RectTransform& other, Vector2 offset) {
    rect.GetTransform().SetPosition(other.GetTransform().Position());
    // The anchored position must be read after the move, so that the offset starts from the other
    // rectangle's position. The offset is in the units of rect's own parent.
    rect.SetAnchoredPosition(rect.AnchoredPosition() + offset);
}

}  // namespace

void ResetGridLayoutSize(SceneObject& object, bool bSetX, bool bSetY) {
    const auto& grid = need(object.GetComponent<GridLayout>(), "grid of the object");
    if (grid.CellSize().x == 0 || grid.CellSize().y == 0) return;
    const auto children = std::ranges::count_if(object.GetTransform().Children(),
                                                [](const Transform* child) { return child->Object().ActiveSelf(); });
    const Vector2 columnsAndRows = GridDimensions(grid, static_cast<float>(children));
    RectTransform& rect = grid.Rectangle();
    Vector2 size = rect.SizeDelta();
    for (const Axis axis : kAxes) {
        if (!(axis == Axis::Horizontal ? bSetX : bSetY)) continue;
        const float spacing = Along(grid.Spacing(), axis);
        // The last cell has no spacing after it. Three columns of 100 with a spacing of 10 take
        // 110 * 3 - 10 = 320, the same width from which GridDimensions gets 3 columns.
        const float cells = (Along(grid.CellSize(), axis) + spacing) * Along(columnsAndRows, axis) - spacing;
        // If the anchors stretch the grid, they alone determine its size.
        const bool isStretched = Along(rect.AnchorMin(), axis) != Along(rect.AnchorMax(), axis);
        Along(size, axis) = isStretched ? 0 : cells + grid.Padding().Sum(axis);
    }
    rect.SetSizeDelta(size);
}

void ResetVerticalLayoutSize(SceneObject* object, bool resetPosY) {
    if (object) ResetLineSize(object->GetComponent<ColumnLayout>(), resetPosY);
}

void ResetHorizontalLayoutSize(SceneObject* object, bool resetPosX) {
    if (object) ResetLineSize(object->GetComponent<RowLayout>(), resetPosX);
}

void SetGridLayoutConstraint(GridLayout& grid, int axis, int constraint, int count) {
    grid.SetStartAxis(axis == 1 ? Axis::Vertical : Axis::Horizontal);
    // The cast relies on the values of GridConstraint, 1 for columns and 2 for rows. Any other
    // number becomes flexible instead of an invalid enumerator.
    grid.SetConstraint(constraint == 1 || constraint == 2 ? GridConstraint(constraint) : GridConstraint::Flexible);
    grid.SetConstraintCount(count);
}

void SetGridLayoutConstraintCount(GridLayout* grid, int constraintCount) {
    if (grid) grid->SetConstraintCount(constraintCount);
}

void SetLayOutSpaceing(SceneObject* object, float space) {
    if (auto* row = object ? object->GetComponent<RowLayout>() : nullptr) row->SetSpacing(space);
}

float GetGridSpace(const GridLayout* grid) {
    return grid ? Along(grid->Spacing(), grid->StartAxis()) : 0;
}

float GetGridPadding(const GridLayout* grid, std::string_view direction) {
    if (!grid) return 0;
    if (direction == "left") return grid->Padding().left;
    if (direction == "right") return grid->Padding().right;
    if (direction == "top") return grid->Padding().top;
    return direction == "bottom" ? grid->Padding().bottom : 0;
}

void ForceRebuildLayoutImmediate(Transform& transform) {
    if (auto* fitter = transform.Object().GetComponent<ContentSizeFitter>()) fitter->Apply(Axis::Horizontal);
    if (RectTransform* rect = RectTransform::Of(transform)) LayoutRebuilder::RebuildNow(*rect);
}

void ForceRebuildAllLayoutImmediate(Transform& transform) {
    const auto fitters = transform.Object().GetComponentsInChildren<ContentSizeFitter>(/*withInactive=*/true);
    // The list has parents before their children, so it is walked backwards: an outer fitter then
    // measures inner ones that have already been rebuilt.
    for (auto fitter = fitters.rbegin(); fitter != fitters.rend(); ++fitter) {
        LayoutRebuilder::RebuildNow((*fitter)->Rectangle());
    }
    if (RectTransform* rect = RectTransform::Of(transform)) LayoutRebuilder::RebuildNow(*rect);
}

void SetSizeDelta(RectTransform& rect, float width, float height) {
    rect.SetSizeDelta({width, height});
}

void SetSizeData(SceneObject* object, float width, float height) {
    if (RectTransform* rect = RectangleOf(object)) rect->SetSizeDelta({width, height});
}

void SetLocation(RectTransform& rect, float x, float y) {
    rect.SetAnchoredPosition({x, y});
}

void SetAnchoredPosition(SceneObject* object, float x, float y) {
    if (RectTransform* rect = RectangleOf(object)) rect->SetAnchoredPosition({x, y});
}

void SetlocalPosition(SceneObject* object, float x, float y, float z) {
    if (object) object->GetTransform().SetLocalPosition({x, y, z});
}

void SetRectTransformLocalPos(Transform* transform, const Vector3& position) {
    if (!transform) return Util::LogError("SetTransformRectLocalPos trans  = null");
    if (!RectTransform::Of(*transform)) return Util::LogError("RectTransform  = null");
    transform->SetLocalPosition(position);
}

void SetContentPosX(RectTransform* rect, float x) {
    if (rect) SetLocalAlong(rect->GetTransform(), &Vector3::x, x);
}

void SetContentPosZ(SceneObject* object, float z) {
    if (object) SetLocalAlong(object->GetTransform(), &Vector3::z, z);
}

void SetRectTransfromAnchors(SceneObject& object, float minX, float minY, float maxX, float maxY) {
    if (RectTransform* rect = RectangleOf(&object)) rect->SetAnchors({minX, minY}, {maxX, maxY});
}

void SetRectPos(SceneObject& object, SceneObject& targetObj) {
    if (!RectangleOf(&object) || !RectangleOf(&targetObj)) return;
    object.GetTransform().SetPosition(targetObj.GetTransform().Position());
}

void SetRectParent(Transform* transform, Transform* parent) {
    RectTransform* rect = transform ? RectTransform::Of(*transform) : nullptr;
    if (!rect) return;
    transform->SetParent(parent);
    // Offsets and local scale are relative to the parent, so they are reset after the change of
    // parent. With offsets of 0, the rectangle fills the area between its anchors exactly.
    rect->SetOffsets({}, {});
    transform->SetLocalScale(Vector3::One());
}

void SetSiblingIndex(Transform& transform, int index) {
    // Maps all negative indices to one value: -1 and -5 both become SIZE_MAX, while a plain cast
    // would give different huge numbers.
    transform.SetSiblingIndex(index < 0 ? SIZE_MAX : static_cast<size_t>(index));
}

float GetSizeDeltaWidth(const RectTransform* rect) {
    return rect ? rect->SizeDelta().x : 0;
}

float GetSizeDeltaHeight(const RectTransform* rect) {
    return rect ? rect->SizeDelta().y : 0;
}

// Returns the actual width. GetSizeDeltaWidth gives the width relative to the distance between the
// anchors, which is 0 for a stretched rectangle without offsets.
float GetRectTfWidth(SceneObject* object) {
    const RectTransform* rect = RectangleOf(object);
    return rect ? rect->Size().x : 0;
}

float GetAnchoredPositionY(const RectTransform& rect) {
    return rect.AnchoredPosition().y;
}

void InitObjRectTransform(SceneObject* object, bool renderOutsideSafeArea) {
    RectTransform* rect = RectangleOf(object);
    if (!rect) return;
    const float width = static_cast<float>(Screen::Width());
    const Rect covered = renderOutsideSafeArea ? Rect{0, 0, width, 0} : Screen::SafeArea();
    // Anchors are fractions of the parent, which is taken to be as wide as the screen. With a
    // screen width of 2000 and a safe area from 100 to 1900, they become 0.05 and 0.95.
    // Vertically, the full height is used in both cases.
    rect->SetAnchors({covered.x / width, 0}, {covered.XMax() / width, 1});
    rect->SetOffsets({}, {});
    object->GetTransform().SetLocalScale(Vector3::One());
    rect->SetAnchoredPosition3D({});
}

Vector2 SwitchToRectTransform(const RectTransform& from, const RectTransform& to) {
    // Local points are relative to the pivot. So the local point is the distance by which `to` must move.
    const Vector2 pixel = RectTransform::WorldToScreenPoint(from.GetTransform().Position(), nullptr);
    // If the pixel can't be converted, the result is the current anchored position of `to`.
    // Nothing is moved here: the caller has to apply the result.
    return to.AnchoredPosition() + to.ScreenToLocalPoint(pixel, nullptr).value_or(Vector2());
}

void SwitchTransform(RectTransform& tar, Transform& follow) {
    Component& host = need(Manager::Get<CoroutineManager>(), "routine manager");
    // The routine runs on the manager, so neither of the two objects has to host it.
    host.StartCoroutine(FollowNextFrame(&tar, &follow));
}

void SetTipsPopPosition(const RectTransform& button, RectTransform& tips, int yAxis, int xAxis, float scale) {
    constexpr float kOffsetX = 103;
    const float halfHeight = button.Size().y * scale * button.GetTransform().LocalScale().y * 0.5f;
    // For a button 80 high, with a scale of 1.5 and a local scale of 1, halfHeight is 60. With
    // yAxis 1 and xAxis 3, the tip is shifted by (103, 60). The horizontal shift doesn't depend on
    // the button's width.
    Vector2 offset{0, yAxis == 1 ? halfHeight : -halfHeight};
    if (xAxis == 1) offset.x = -kOffsetX;
    if (xAxis == 3) offset.x = kOffsetX;
    PlaceAtOffset(tips, button, offset);
}

void UIOffsetWidth(RectTransform& a, const RectTransform& b, int xAxis) {
    const float half = b.Size().x * b.GetTransform().LocalScale().y * 0.5f;
    PlaceAtOffset(a, b, {xAxis == 2 ? half : xAxis == 1 ? -half : 0, 0});
}

void AddCanvas(Transform& transform, int sortingOrder) {
    auto* canvas = transform.Object().GetComponent<Canvas>();
    if (!canvas) {
        canvas = &transform.Object().AddComponent<Canvas>();
        // Added only together with a new canvas. An object that already has a canvas is left with
        // or without a raycaster, as it was.
        transform.Object().AddComponent<GraphicRaycaster>();
    }
    // Without this, a nested canvas is sorted with its parent canvas, and its own sorting order
    // has no effect.
    canvas->SetOverrideSorting(true);
    canvas->SetSortingOrder(sortingOrder);
}

void RemoveCanvas(Transform& transform) {
    // The raycaster goes first because it depends on the canvas.
    if (auto* hits = transform.Object().GetComponent<GraphicRaycaster>()) SceneObject::Destroy(*hits);
    if (auto* canvas = transform.Object().GetComponent<Canvas>()) SceneObject::Destroy(*canvas);
}

void SetCanvasSortOrder(Transform* transform, int value) {
    if (!transform) return Util::LogError("SetCanvas trans  = null");
    auto* canvas = transform->Object().GetComponent<Canvas>();
    if (!canvas) return Util::LogError("SetCanvasSortOrder, Canvas  = null,node name: " + transform->Object().Name());
    canvas->SetSortingOrder(value);
}

int GetCanvasSortOrder(Transform* transform) {
    if (auto* canvas = transform ? transform->Object().GetComponent<Canvas>() : nullptr) return canvas->SortingOrder();
    Util::LogError(transform ? "GetCanvasSortOrder canvas  = null" : "GetCanvasSortOrder trans  = null");
    return 0;
}

void SetCanvasGroupAlpha(Transform* transform, float value) {
    if (!transform) return Util::LogError("SetCanvasGroupAlpha trans  = null,gameObject name = ");
    auto* group = transform->Object().GetComponent<CanvasGroup>();
    if (!group) return Util::LogError("CanvasGroup  = null,gameObject name = " + transform->Object().Name());
    group->SetAlpha(value);
    // Only a value of exactly 0 lets the pointer through: a group at 0.01 is hardly visible but
    // still blocks it.
    group->SetBlocksRaycasts(value != 0);
}

void SetCanvasGroupAlpha(SceneObject* object, float value) {
    if (!object) return Util::LogError("SetCanvasGroupAlpha obj  = null");
    SetCanvasGroupAlpha(&object->GetTransform(), value);
}

CanvasScaler* GetCanvasScalerInParents(const Transform* transform) {
    return transform ? transform->Object().GetComponentInParent<CanvasScaler>() : nullptr;
}

void SetCanvasScaler(const Transform* tarNode, const Transform* changeNode) {
    const CanvasScaler* model = GetCanvasScalerInParents(tarNode);
    CanvasScaler* changed = GetCanvasScalerInParents(changeNode);
    // Copies only the match value. If both nodes are below the same scaler, nothing changes.
    if (model && changed) changed->match = model->match;
}

void SetScrollViewPos(ScrollRect& view, bool horizontal, float pos) {
    view.SetNormalizedPosition(horizontal ? Axis::Horizontal : Axis::Vertical, pos);
}

}  // namespace Quillory
