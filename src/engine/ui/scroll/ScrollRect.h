#pragma once

#include "engine/ui/widgets/Scrollbar.h"

namespace Quillory {

/// What happens at the ends of the content: `Elastic` content can be pulled further and springs back, `Clamped` content
/// stops, and `Unrestricted` content has no limits.
enum class ScrollMovement { Elastic, Clamped, Unrestricted };
ENUM_NAMES(ScrollMovement, "elastic", "clamped", "unrestricted")

/// Interface for components on the object of a scroll view. `OnScrolled` is called when the position or size of the
/// content or the view has changed, before `ScrollRect::onValueChanged` is raised.
class IScrollListener {
public:
    virtual void OnScrolled() = 0;

protected:
    ~IScrollListener() = default;
};

/// Scrolls content inside a viewport. Can be operated by one pointer at a time, the mouse wheel and scroll bars. Uses
/// unscaled time.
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
    /// Seconds until the content has sprung back.
    float elasticity = 0.1f;
    bool inertia = true;
    /// Fraction of the speed that remains after a second.
    float deceleration = 0.135f;
    /// Units per notch of the mouse wheel.
    float wheelStep = 80;
    /// Raised late in the frame if the content or the view has moved or changed its size. The argument is the
    /// normalized scroll position.
    UIEvent<Vector2> onValueChanged;

    /// The area in which the content is visible. By default, the scroll view's own rectangle.
    RectTransform& Viewport() const { return mViewport ? *mViewport : Rectangle(); }
    /// The object that is scrolled. By default, the first child of the viewport.
    RectTransform* Content() const;
    /// Returns the scroll bar for an axis; null if there is none. It is hidden while all of the content is visible.
    Scrollbar* Bar(Axis axis) const { return (axis == Axis::Horizontal ? mHorizontalBar : mVerticalBar).Get(); }
    void SetBar(Axis axis, Scrollbar* bar);
    bool Scrolls(Axis axis) const { return axis == Axis::Horizontal ? horizontal : vertical; }

    /// Returns the scroll position: 0 at the left or lower end of the content, 1 at the other end. Below 0 or above 1
    /// while the content is pulled beyond its end.
    float NormalizedPosition(Axis axis) const;
    Vector2 NormalizedPosition() const;
    /// Sets the scroll position, after updating all layouts that have changed. Stops any movement along the axis.
    /// Infinite and NaN values are ignored.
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
    /// Rectangles of the view and the content, in units of the viewport. If the content is smaller than the view, its
    /// rectangle is enlarged to the view's size, around the content's pivot.
    struct Extents {
        Rect view, content;

        bool operator==(const Extents&) const = default;
        /// Returns how far the content is beyond its end after a movement by `shift`; 0 if it isn't. The sign is that
        /// of a movement towards this end.
        float Overshoot(Axis axis, float shift = 0) const;
    };

    Extents Measure() const;
    void Move(Vector2 shift);
    /// Sets `mVelocity` to the speed of the drag, averaged over several frames. The content continues at this speed
    /// when it is released.
    void MeasureDragSpeed();
    /// Moves the content while nobody drags it: springs back from beyond the end, or slows down and stops.
    void Coast(float seconds);
    /// Returns the content's movement in this frame while it springs back. `wayBack` is the movement that would bring
    /// it back completely. Also updates the speed.
    float SpringBack(float wayBack, float& speed, float seconds) const;
    /// Returns the content's movement in this frame while it slows down. Also updates the speed.
    float SlowDown(const Extents& extents, Axis axis, float& speed, float seconds) const;
    void ShowBars(const Extents& extents);

    Ref<RectTransform> mContent, mViewport;
    Ref<Scrollbar> mHorizontalBar, mVerticalBar;

    ListenerHandle mBarListeners[2];
    Vector2 mVelocity;
    std::optional<int> mDragPointer;
    /// Last position of the pointer in the viewport.
    Vector2 mHeldAt;
    /// Distance by which the content lags behind the pointer, because it is pulled beyond its end.
    Vector2 mLag;
    /// Movement since `mVelocity` was last calculated.
    Vector2 mDragged;
    /// Rectangles of the view and the content at the time when `onValueChanged` was last raised.
    std::optional<Extents> mReportedExtents;
};

}  // namespace Quillory
