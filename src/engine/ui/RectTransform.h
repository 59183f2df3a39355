#pragma once

#include <array>

#include "engine/content/FieldList.h"
#include "engine/math/Rect.h"
#include "engine/scene/TransformFollower.h"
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

/// A rectangle that hangs between two anchors in that of its parent (a parent without one is a point). It writes x and
/// y of the local position, and follows when somebody else does. Values that are not finite are refused with an error
/// line.
class RectTransform final : public Component {
public:
    /// None for an object without one.
    static RectTransform* Of(const Transform& place);
    /// Adds a missing one: 100 x 100, as far from the middle of its parent as its local position says.
    static RectTransform& Require(SceneObject& object);

    /// 0 to 1 of the parent's rectangle, from its bottom left.
    Vector2 AnchorMin() const { return mAnchorMin; }
    Vector2 AnchorMax() const { return mAnchorMax; }
    /// 0 to 1 of the own rectangle: the point where the object stands.
    Vector2 Pivot() const { return mPivot; }
    /// From the anchors to the pivot.
    Vector2 AnchoredPosition() const;
    /// How much larger it is than the room between its anchors.
    Vector2 SizeDelta() const;
    /// From the lower anchor to the bottom left corner, and from the upper anchor to the top right one.
    Vector2 OffsetMin() const;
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
    /// The anchors stay.
    void SetSize(Axis axis, float size);
    /// Anchors it, on that axis, at the parent's left or upper edge and puts its own such edge `inset` from there.
    void SetInsetAndSize(Axis axis, float inset, float size);

    /// In the object's own units, around the pivot.
    Rect GetRect() const;
    Vector2 Size() const;
    /// Bottom left, top left, top right, bottom right.
    std::array<Vector3, 4> WorldCorners() const;
    /// The box around its corners in the units of another object.
    Rect RectIn(const Transform& space) const;

    /// Where the ray through a pixel meets the rectangle's plane; none when it does not. Without a camera the world is
    /// the screen, as for overlay canvases.
    std::optional<Vector3> ScreenToWorldPoint(Vector2 pixel, const Camera* camera) const;
    std::optional<Vector2> ScreenToLocalPoint(Vector2 pixel, const Camera* camera) const;
    bool ContainsScreenPoint(Vector2 pixel, const Camera* camera) const;
    static Vector2 WorldToScreenPoint(const Vector3& point, const Camera* camera);

    RectTransform* Parent() const;
    void SetAsFirstSibling() { GetTransform().SetSiblingIndex(0); }
    void SetAsLastSibling() { GetTransform().SetSiblingIndex(SIZE_MAX); }

    /// The toolkit's components on this object. They enter themselves, so that no walk over the tree has to search.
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

    /// "anchorMin", "anchorMax", "pivot", "at" and "size", and the short forms "anchor" and "margin": see docs/ui.md.
    static const FieldList& Fields();
    void OnFieldsWritten() override;

protected:
    void Awake() override { Attach(); }
    void OnEnable() override { TellParent(); }
    void OnDisable() override { TellParent(); }
    void OnDestroy() override;

private:
    /// Hears what happens to the transform.
    struct Link final : TransformFollower {
        explicit Link(RectTransform& rect) : TransformFollower(rect.GetTransform()), rect(rect) {}
        void OnMoved() override;
        void OnPositionSet() override;
        void OnParentChanged() override;
        void OnChildrenChanged() override;

        RectTransform& rect;
    };

    bool ReadAnchor(const Json& name);
    /// Begins to drive the transform, when the rectangle is made or first asked for.
    void Attach() const;
    void Set(Vector2& field, Vector2 value);
    bool Accepts(Vector2 value) const;
    /// Works out the rectangle and the local position, and passes a change on.
    void Resolve();
    void ResolveChildren() const;
    Rect ParentRect() const;
    Vector2 AnchorPoint(const Rect& parent) const;
    void TellParent() const;
    void Tell(void (UIBehaviour::*callback)()) const;

    Vector2 mAnchorMin{0.5f, 0.5f};
    Vector2 mAnchorMax{0.5f, 0.5f};
    Vector2 mPivot{0.5f, 0.5f};
    Vector2 mAt;
    Vector2 mSize{100, 100};
    /// From a template, until the rectangle is attached.
    std::optional<RectOffset> mMargin;
    Rect mRect;
    std::optional<Link> mLink;
    bool mWritesPosition = false;
};

}  // namespace Quillory
