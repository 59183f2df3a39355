#pragma once

#include "engine/ui/widgets/Scrollbar.h"

namespace Quillory {

/// At its ends: the content gives way and springs back, stops hard, or goes on.
enum class ScrollMovement { Elastic, Clamped, Unrestricted };
ENUM_NAMES(ScrollMovement, "elastic", "clamped", "unrestricted")

/// On the object of a scroll view: told ahead of its event that the content or the view has changed.
class IScrollFollower {
public:
    virtual void OnScrolled() = 0;

protected:
    ~IScrollFollower() = default;
};

/// Lets one pointer at a time, the wheel and bars move a content behind a viewport. It runs on unscaled time.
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
    /// The seconds in which it springs back.
    float elasticity = 0.1f;
    bool inertia = true;
    /// The part of the speed that is left after a second.
    float deceleration = 0.135f;
    /// Units a notch of the wheel.
    float wheelStep = 80;
    /// With the normalised position, late in a frame in which the content or the view has changed.
    UIEvent<Vector2> onValueChanged;

    /// Unless another is set: its own rectangle.
    RectTransform& Viewport() const { return mViewport ? *mViewport : Rectangle(); }
    /// Unless another is set: the viewport's first child.
    RectTransform* Content() const;
    /// A bar is hidden while all of the content is in view.
    Scrollbar* Bar(Axis axis) const { return (axis == Axis::Horizontal ? mHorizontalBar : mVerticalBar).Get(); }
    void SetBar(Axis axis, Scrollbar* bar);
    bool Scrolls(Axis axis) const { return axis == Axis::Horizontal ? horizontal : vertical; }

    /// 0 shows the content's left or lower end, 1 the other; beyond these while it gives way.
    float NormalizedPosition(Axis axis) const;
    Vector2 NormalizedPosition() const;
    /// Marked layouts are rebuilt first. Stops the movement on that axis. What is no number is ignored.
    void SetNormalizedPosition(Axis axis, float position);
    void SetNormalizedPosition(Vector2 position);

    /// Of the content, in units a second.
    Vector2 Velocity() const { return mVelocity; }
    void StopMovement() { mVelocity = {}; }
    bool IsDragging() const { return mHolder.has_value(); }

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
    /// In the viewport's units; a content smaller than the view is widened to it, around its pivot.
    struct Extents {
        Rect view, content;

        bool operator==(const Extents&) const = default;
        /// What would bring the content, moved by `shift`, back to its end.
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
    std::optional<int> mHolder;
    /// The last place of the pointer in the viewport, and how much of its way the content has not followed.
    Vector2 mHeldAt, mSlack;
    /// Since the speed was last taken.
    Vector2 mDragged;
    std::optional<Extents> mTold;
};

}  // namespace Quillory
