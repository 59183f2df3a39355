#pragma once

#include <string_view>

#include "engine/math/Vector.h"

namespace Quillory {

class CanvasScaler;
class GridLayout;
class RectTransform;
class SceneObject;
class ScrollRect;
class Transform;

// Layout functions for scripts and views. If a pointer is null or a required component is missing, most of them do
// nothing or return 0.

/// Resizes a grid to fit its active children. If the anchors already stretch the grid in one direction, sets its size
/// delta in this direction to 0. Throws `Error` if the object has no grid.
void ResetGridLayoutSize(SceneObject& object, bool bSetX, bool bSetY);
/// Resizes a `ColumnLayout` to fit its children. If the last child is hidden, the result is too long by one spacing.
void ResetVerticalLayoutSize(SceneObject* object, bool resetPosY);
/// Resizes a `RowLayout` to fit its children. If the last child is hidden, the result is too long by one spacing.
void ResetHorizontalLayoutSize(SceneObject* object, bool resetPosX);
/// Sets how a grid arranges its cells. `axis`: 0 horizontal, 1 vertical. `constraint`: 0 flexible, 1 columns, 2 rows.
void SetGridLayoutConstraint(GridLayout& grid, int axis, int constraint, int count);
void SetGridLayoutConstraintCount(GridLayout* grid, int constraintCount);
/// Sets the spacing of a `RowLayout`. Has no effect on other layouts.
void SetLayOutSpaceing(SceneObject* object, float space);
/// Returns the spacing of a grid along its start axis.
float GetGridSpace(const GridLayout* grid);
/// Returns a grid's padding on one side: "left", "right", "top" or "bottom".
float GetGridPadding(const GridLayout* grid, std::string_view direction);
void ForceRebuildLayoutImmediate(Transform& transform);
/// Rebuilds the layout of all content size fitters below the transform, innermost first, and then that of the transform
/// itself.
void ForceRebuildAllLayoutImmediate(Transform& transform);

void SetSizeDelta(RectTransform& rect, float width, float height);
void SetSizeData(SceneObject* object, float width, float height);
void SetLocation(RectTransform& rect, float x, float y);
void SetAnchoredPosition(SceneObject* object, float x, float y);
void SetlocalPosition(SceneObject* object, float x, float y, float z);
void SetRectTransformLocalPos(Transform* transform, const Vector3& position);
void SetContentPosX(RectTransform* rect, float x);
void SetContentPosZ(SceneObject* object, float z);
void SetRectTransfromAnchors(SceneObject& object, float minX, float minY, float maxX, float maxY);
void SetRectPos(SceneObject& object, SceneObject& targetObj);
/// Moves a rectangle to another parent, and stretches it between its anchors.
void SetRectParent(Transform* transform, Transform* parent);
void SetSiblingIndex(Transform& transform, int index);
float GetSizeDeltaWidth(const RectTransform* rect);
float GetSizeDeltaHeight(const RectTransform* rect);
float GetRectTfWidth(SceneObject* object);
float GetAnchoredPositionY(const RectTransform& rect);
/// Stretches an object across the screen. Unless `renderOutsideSafeArea` is true, the width is limited to the safe
/// area.
void InitObjRectTransform(SceneObject* object, bool renderOutsideSafeArea);
/// Returns the anchored position at which the pivot of `to` coincides with the pivot of `from`.
Vector2 SwitchToRectTransform(const RectTransform& from, const RectTransform& to);
/// In the next frame, copies the position and size of `tar` to `follow`.
void SwitchTransform(RectTransform& tar, Transform& follow);
/// Places a tip next to a button. `yAxis`: 1 is above, any other value is below. `xAxis`: 1 is left, 3 is right, any
/// other value is centred.
void SetTipsPopPosition(const RectTransform& button, RectTransform& tips, int yAxis, int xAxis, float scale);
/// Moves `a` to an edge of `b`. `xAxis`: 1 is the left edge, 2 the right one.
void UIOffsetWidth(RectTransform& a, const RectTransform& b, int xAxis);

void AddCanvas(Transform& transform, int sortingOrder);
void RemoveCanvas(Transform& transform);
/// Sets the sorting order of the transform's canvas. Logs an error if the transform or its canvas is missing.
void SetCanvasSortOrder(Transform* transform, int value);
/// Returns the sorting order of the transform's canvas. If the transform or its canvas is missing, logs an error and
/// returns 0.
int GetCanvasSortOrder(Transform* transform);
/// Sets a canvas group's opacity. At 0, the group also stops blocking the pointer. Logs an error if there is no group.
void SetCanvasGroupAlpha(Transform* transform, float value);
void SetCanvasGroupAlpha(SceneObject* object, float value);
CanvasScaler* GetCanvasScalerInParents(const Transform* transform);
void SetCanvasScaler(const Transform* tarNode, const Transform* changeNode);
void SetScrollViewPos(ScrollRect& view, bool horizontal, float pos);

}  // namespace Quillory
