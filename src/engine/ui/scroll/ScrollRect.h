#pragma once

#include "engine/ui/widgets/Scrollbar.h"

namespace Quillory {

/// Behaviour at the ends of the content: `Elastic` lets it be pulled further and springs back, `Clamped` stops it, and
/// `Unrestricted` has no limits.
enum class ScrollMovement { Elastic, Clamped, Unrestricted };
ENUM_NAMES(ScrollMovement, "elastic", "clamped", "unrestricted")

/// Implemented by components on the object of a scroll view. `OnScrolled` is called when the content or the view has
/// changed, before the scroll view raises its event.
class IScrollFollower {
public:
    virtual void OnScrolled() = 0;

protected:
    ~IScrollFollower() = default;
};

/// Scrolls content behind a viewport, by one pointer at a time, the mouse wheel and scroll bars. Uses unscaled time.
class ScrollRect : public UIBehaviour,
                   public IPrepareDragHandler,
                   public IBeginDragHandler,
                   public IDragHandler,
                   public IEndDragHandler,
                   public IScrollHandler {
public:
    bool horizontal = false;
    bool vertical = true;
    ScrollMovement movement = ScrollMovement::Elastic;
    /// How long the content takes to spring back, in seconds.
    float elasticity = 0.1f;
    bool inertia = true;
    /// Fraction of the speed that is left after a second.
    float deceleration = 0.135f;
    /// Units per notch of the mouse wheel.
    float wheelStep = 80;
    /// Raised late in each frame in which the content or the view has changed, with the normalized position.
    UIEvent<Vector2> onValueChanged;

    /// The area in which the content is visible. By default, the scroll view's own rectangle.
    RectTransform& Viewport() const { return mViewport ? *mViewport : Rectangle(); }
    /// The object that is scrolled. By default, the first child of the viewport.
    RectTransform* Content() const;
    /// A bar is hidden while all of the content is visible.
    Scrollbar* Bar(Axis axis) const { return (axis == Axis::Horizontal ? mHorizontalBar : mVerticalBar).Get(); }
    void SetBar(Axis axis, Scrollbar* bar);
    bool Scrolls(Axis axis) const { return axis == Axis::Horizontal ? horizontal : vertical; }

    /// 0 at the left or lower end of the content, 1 at the other end. Outside this range while the content is pulled
    /// beyond its end.
    float NormalizedPosition(Axis axis) const;
    Vector2 NormalizedPosition() const;
    /// Rebuilds marked layouts first, and stops the movement on that axis. Values that aren't finite are ignored.
    void SetNormalizedPosition(Axis axis, float position);
    void SetNormalizedPosition(Vector2 position);

    /// Speed of the content, in units per second.
    Vector2 Velocity() const { return mVelocity; }
    void StopMovement() { mVelocity = {}; }
    bool IsDragging() const { return mDragPointer.has_value(); }

    void OnPrepareDrag(PointerEventData& data) override;
    void OnBeginDrag(PointerEventData& data) override;
    void OnDrag(PointerEventData& data) override;
    void OnEndDrag(PointerEventData& data) override;
    void OnScroll(PointerEventData& data) override;
    void LateUpdate() override;

    FIELDS(ScrollRect, mContent, mViewport, horizontal, vertical, movement, elasticity, inertia, deceleration,
           wheelStep, mHorizontalBar, mVerticalBar, onValueChanged)

protected:
    void Awake() override;
    void OnDisable() override;

private:
    /// In units of the viewport. Content smaller than the view is enlarged to its size, around the content's pivot.
    struct Extents {
        Rect view, content;

        bool operator==(const Extents&) const = default;
        /// Returns the movement that would bring the content back to its end after a movement by `shift`. Returns 0 if
        /// it isn't beyond its end.
        float Overshoot(Axis axis, float shift) const;
    };

    Extents Measure() const;
    void Move(Vector2 shift);
    void FollowDragSpeed();
    void Coast(float seconds);
    void ShowBars(const Extents& extents);

    Ref<RectTransform> mContent, mViewport;
    Ref<Scrollbar> mHorizontalBar, mVerticalBar;

    ListenerHandle mBarListeners[2];
    Vector2 mVelocity;
    std::optional<int> mDragPointer;
    /// `mHeldAt` is the pointer's last position in the viewport, and `mSlack` the part of its movement that the content
    /// hasn't followed.
    Vector2 mHeldAt, mSlack;
    /// Movement since `mVelocity` was last calculated.
    Vector2 mDragged;
    /// The state in which `onValueChanged` was last raised.
    std::optional<Extents> mReportedExtents;
};

}  // namespace Quillory
