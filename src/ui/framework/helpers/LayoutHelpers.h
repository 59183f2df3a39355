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

// Placing and sizing for scripts and views. Where a pointer is none, or an object lacks what is asked of it, nothing
// happens and the answer is 0.

/// Sizes a grid to its active children; a stretched axis gets 0. Throws `Error` for an object without a grid.
void ResetGridLayoutSize(SceneObject& object, bool bSetX, bool bSetY);
/// Size a column or a row to its children. A hidden last child leaves one spacing in the total.
void ResetVerticalLayoutSize(SceneObject* object, bool resetPosY);
void ResetHorizontalLayoutSize(SceneObject* object, bool resetPosX);
/// `axis`: 0 horizontal, 1 vertical. `constraint`: 0 flexible, 1 columns, 2 rows.
void SetGridLayoutConstraint(GridLayout& grid, int axis, int constraint, int count);
void SetGridLayoutConstraintCount(GridLayout* grid, int constraintCount);
/// Sets the spacing of a row; other layouts keep theirs.
void SetLayOutSpaceing(SceneObject* object, float space);
/// The spacing of a grid along its start axis.
float GetGridSpace(const GridLayout* grid);
/// The padding of a grid on one side. `direction`: "left", "right", "top" or "bottom".
float GetGridPadding(const GridLayout* grid, std::string_view direction);
void ForceRebuildLayoutImmediate(Transform& transform);
/// Rebuilds every fitter below, inner ones first, and then the transform itself.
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
/// Moves a rectangle below a parent, where it then fills its anchors.
void SetRectParent(Transform* transform, Transform* parent);
void SetSiblingIndex(Transform& transform, int index);
float GetSizeDeltaWidth(const RectTransform* rect);
float GetSizeDeltaHeight(const RectTransform* rect);
float GetRectTfWidth(SceneObject* object);
float GetAnchoredPositionY(const RectTransform& rect);
/// Stretches an object over the screen, or over the width of the safe area.
void InitObjRectTransform(SceneObject* object, bool renderOutsideSafeArea);
/// The anchored position that puts `to` over `from`.
Vector2 SwitchToRectTransform(const RectTransform& from, const RectTransform& to);
/// In the next frame, `follow` takes the place and size of `tar`.
void SwitchTransform(RectTransform& tar, Transform& follow);
/// Puts a tip beside a button. `yAxis`: 1 above, else below. `xAxis`: 1 left, 3 right.
void SetTipsPopPosition(const RectTransform& button, RectTransform& tips, int yAxis, int xAxis, float scale);
/// Puts `a` on an edge of `b`. `xAxis`: 1 left, 2 right.
void UIOffsetWidth(RectTransform& a, const RectTransform& b, int xAxis);

/// The functions for canvases log what they miss.
void AddCanvas(Transform& transform, int sortingOrder);
void RemoveCanvas(Transform& transform);
void SetCanvasSortOrder(Transform* transform, int value);
int GetCanvasSortOrder(Transform* transform);
/// Sets the opacity of a canvas group. At 0 the group also lets the pointer through.
void SetCanvasGroupAlpha(Transform* transform, float value);
void SetCanvasGroupAlpha(SceneObject* object, float value);
CanvasScaler* GetCanvasScalerInParents(const Transform* transform);
void SetCanvasScaler(const Transform* tarNode, const Transform* changeNode);
void SetScrollViewPos(ScrollRect& view, bool horizontal, float pos);

}  // namespace Quillory
