#pragma once

#include <array>

#include "engine/content/FieldList.h"
#include "engine/math/Rect.h"
#include "engine/scene/TransformListener.h"
#include "engine/ui/Axis.h"
#include "engine/ui/RectOffset.h"

namespace Quillory {

class Camera;
class Canvas;
class CanvasGroup;
class ContentSizeFitter;
class Graphic;
class LayoutGroup;
class RectMask;
class StencilMask;
class UIBehaviour;

/// A rectangle that is positioned relative to two anchors in its parent's rectangle. If the parent has no rectangle,
/// both anchors are at the parent's position. The rectangle controls x and y of the object's local position, and adapts
/// if other code sets them. Infinite and NaN values are rejected, and logged as an error.
class RectTransform final : public Component {
public:
    /// Returns null if the object has no rectangle.
    static RectTransform* Of(const Transform& transform);
    /// Returns the object's rectangle. If it has none, adds one of 100 x 100 units. The object's local position becomes
    /// the rectangle's distance from the parent's centre.
    static RectTransform& Require(SceneObject& object);

    /// Both anchors are relative to the parent's rectangle: (0, 0) is its bottom left corner, (1, 1) its top right
    /// corner.
    Vector2 AnchorMin() const { return mAnchorMin; }
    Vector2 AnchorMax() const { return mAnchorMax; }
    /// Position of the object's origin within its own rectangle: (0, 0) is bottom left, (1, 1) is top right.
    Vector2 Pivot() const { return mPivot; }
    /// Position of the pivot relative to the anchors.
    Vector2 AnchoredPosition() const;
    /// Difference between the rectangle's size and the distance between its anchors.
    Vector2 SizeDelta() const;
    /// Distance from the lower anchor to the bottom left corner.
    Vector2 OffsetMin() const;
    /// Distance from the upper anchor to the top right corner.
    Vector2 OffsetMax() const;

    void SetAnchorMin(Vector2 anchor) { Set(mAnchorMin, anchor); }
    void SetAnchorMax(Vector2 anchor) { Set(mAnchorMax, anchor); }
    void SetAnchors(Vector2 min, Vector2 max);
    void SetPivot(Vector2 pivot) { Set(mPivot, pivot); }
    void SetAnchoredPosition(Vector2 position) { Set(mAt, position); }
    void SetAnchoredPosition3D(const Vector3& position);
    void SetSizeDelta(Vector2 delta) { Set(mSize, delta); }
    void SetOffsetMin(Vector2 offset) { SetOffsets(offset, OffsetMax()); }
    void SetOffsetMax(Vector2 offset) { SetOffsets(OffsetMin(), offset); }
    void SetOffsets(Vector2 min, Vector2 max);
    /// Sets the size along one axis without moving the anchors.
    void SetSize(Axis axis, float size);
    /// Anchors the rectangle to the parent's left or upper edge, and places it `inset` units inside that edge.
    void SetInsetAndSize(Axis axis, float inset, float size);

    /// Returns the rectangle in the object's local space, in which the pivot is the origin.
    Rect GetRect() const;
    Vector2 Size() const;
    /// Returns the corners in world space, in the order bottom left, top left, top right, bottom right.
    std::array<Vector3, 4> WorldCorners() const;
    /// Returns the bounding box of this rectangle in the local space of another object.
    Rect RectIn(const Transform& space) const;

    /// Returns the point on the rectangle's plane that is visible at a pixel; nothing if there is none. A null camera
    /// stands for an overlay canvas, where world space is the same as screen space.
    std::optional<Vector3> ScreenToWorldPoint(Vector2 pixel, const Camera* camera) const;
    std::optional<Vector2> ScreenToLocalPoint(Vector2 pixel, const Camera* camera) const;
    bool ContainsScreenPoint(Vector2 pixel, const Camera* camera) const;
    static Vector2 WorldToScreenPoint(const Vector3& point, const Camera* camera);

    RectTransform* Parent() const;
    void SetAsFirstSibling() { GetTransform().SetSiblingIndex(0); }
    void SetAsLastSibling() { GetTransform().SetSiblingIndex(SIZE_MAX); }

    /// UI components on this object. They register here, because searching for them in each frame would be too slow.
    struct Roles {
        Ref<Canvas> canvas;
        Ref<CanvasGroup> group;
        Ref<Graphic> graphic;
        Ref<RectMask> clip;
        Ref<StencilMask> stencil;
        Ref<LayoutGroup> layout;
        Ref<ContentSizeFitter> fitter;
        bool layoutQueued = false;
    } roles;

    /// Contains "anchorMin", "anchorMax", "pivot", "at" and "size". Object templates can also use the short forms
    /// "anchor" and "margin". See docs/ui.md.
    static const FieldList& Fields();
    void OnFieldsWritten() override;

protected:
    void Awake() override { EnsureInitialized(); }
    void OnEnable() override { NotifyParent(); }
    void OnDisable() override { NotifyParent(); }
    void OnDestroy() override;

private:
    /// Listens for changes to the transform. Every rectangle has one, except before `EnsureInitialized`.
    struct Listener final : TransformListener {
        explicit Listener(RectTransform& rect) : TransformListener(rect.GetTransform()), rect(rect) {}
        void OnMoved() override;
        void OnPositionSet() override;
        void OnParentChanged() override;
        void OnChildrenChanged() override;

        RectTransform& rect;
    };

    /// Reads the field "anchor", the name of a preset such as "top-left". Returns false if the name is unknown.
    bool ReadAnchor(const Json& name, FieldContext&);
    /// Reads the field "margin".
    bool ReadMargin(const Json& margin, FieldContext& context);
    /// The first call calculates the position and size, and starts to control the transform. Most public methods call
    /// this, because another component may use the rectangle before its `Awake`.
    void EnsureInitialized() const;
    void Set(Vector2& field, Vector2 value);
    /// Returns whether both values are finite. If not, logs an error.
    bool CheckFinite(Vector2 value) const;
    /// Recalculates the rectangle and the local position. If the size or the pivot has changed, updates the children
    /// and notifies other components.
    void Resolve();
    void ResolveChildren() const;
    Rect ParentRect() const;
    Vector2 AnchorPoint(const Rect& parent) const;
    void NotifyParent() const;
    void Notify(void (UIBehaviour::*callback)()) const;

    Vector2 mAnchorMin{0.5f, 0.5f};
    Vector2 mAnchorMax{0.5f, 0.5f};
    Vector2 mPivot{0.5f, 0.5f};
    /// See `AnchoredPosition`.
    Vector2 mAt;
    /// See `SizeDelta`. This is only the rectangle's size if both anchors are the same.
    Vector2 mSize{100, 100};
    /// Value of the field "margin" in an object template. `EnsureInitialized` applies it, and then clears it.
    std::optional<RectOffset> mMargin;
    Rect mRect;
    std::optional<Listener> mListener;
    bool mWritesPosition = false;
};

}  // namespace Quillory
