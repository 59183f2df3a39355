#pragma once

#include "engine/content/EnumNames.h"
#include "engine/ui/UIEvent.h"
#include "engine/ui/pointer/TouchControl.h"

namespace Quillory {

/// A dynamic joystick appears wherever a touch begins inside its area.
enum class JoystickType { Dynamic, Static };
ENUM_NAMES(JoystickType, "dynamic", "static")

enum class RadiusBase { Width, Height, UserDefined };
ENUM_NAMES(RadiusBase, "width", "height", "user")

enum class JoystickArea {
    UserDefined,
    FullScreen,
    Left,
    Right,
    Top,
    Bottom,
    TopLeft,
    TopRight,
    BottomLeft,
    BottomRight
};
ENUM_NAMES(JoystickArea, "user", "full", "left", "right", "top", "bottom", "top-left", "top-right", "bottom-left",
           "bottom-right")

/// On-screen joystick. Reports only the direction, not how far the knob is pushed.
class MyJoystick final : public TouchControl,
                         public IPointerEnterHandler,
                         public IPointerDownHandler,
                         public IBeginDragHandler,
                         public IDragHandler,
                         public IPointerUpHandler {
public:
    MyJoystick() { enableKeySimulation = true; }

    using OnMoveStartHandler = UIEvent<>;
    using OnMoveEndHandler = UIEvent<>;
    using OnTouchStartHandler = UIEvent<>;
    using OnTouchUpHandler = UIEvent<>;
    using OnMoveHandler = UIEvent<Vector2>;
    using OnMoveSpeedHandler = UIEvent<Vector2>;
    using OnDownUpHandler = UIEvent<>;
    using OnDownDownHandler = UIEvent<>;
    using OnDownLeftHandler = UIEvent<>;
    using OnDownRightHandler = UIEvent<>;
    using OnPressUpHandler = UIEvent<>;
    using OnPressDownHandler = UIEvent<>;
    using OnPressLeftHandler = UIEvent<>;
    using OnPressRightHandler = UIEvent<>;

    OnTouchStartHandler onTouchStart;
    OnTouchUpHandler onTouchUp;

    // The joystick ignores the following fields. They only exist because object templates may set them.
    OnMoveStartHandler onMoveStart;
    OnMoveHandler onMove;
    OnMoveSpeedHandler onMoveSpeed;
    OnMoveEndHandler onMoveEnd;
    OnDownUpHandler OnDownUp, OnPressUp;
    OnDownDownHandler OnDownDown, OnPressDown;
    OnDownLeftHandler OnDownLeft, OnPressLeft;
    OnDownRightHandler OnDownRight, OnPressRight;
    Ref<RectTransform> userArea;

    JoystickType joystickType = JoystickType::Static;
    bool allowJoystickOverTouchPad = false;
    /// Determines how far the knob can be moved: by half the joystick's width or height, or by `radiusBaseValue`.
    RadiusBase radiusBase = RadiusBase::Width;
    float radiusBaseValue = 0;
    /// The joystick's knob.
    Ref<RectTransform> thumb;
    /// The part of the screen in which a touch makes a dynamic joystick appear.
    JoystickArea joystickArea = JoystickArea::FullScreen;
    /// If `isNoReturnThumb` is true, the knob stays where it was released. If `isNoOffsetThumb` is true, the knob jumps
    /// to the finger when pressed.
    bool isNoReturnThumb = false, isNoOffsetThumb = false;

    /// Called while the knob is dragged. The direction has length 1, or length 0 at the exact centre.
    OwnedDelegate<void(Vector2)> OnDragEvent;
    OwnedDelegate<void()> OnUpEvent;

    FIELDS_AND_BASE(MyJoystick, TouchControl, onTouchStart, onTouchUp, joystickType, allowJoystickOverTouchPad,
                    radiusBase, radiusBaseValue, thumb, joystickArea, isNoReturnThumb, isNoOffsetThumb, onMoveStart,
                    onMove, onMoveSpeed, onMoveEnd, OnDownUp, OnDownDown, OnDownLeft, OnDownRight, OnPressUp,
                    OnPressDown, OnPressLeft, OnPressRight, userArea)

    /// Releases the joystick, and notifies all listeners. If `real` is false, because the player's actor is being
    /// destroyed, nobody is notified.
    void OnUp(bool real = true);
    float GetRadius() const;
    static int GetTouchCount();
    /// Returns whether a touch begins in the joystick's area, and outputs the positions of the first such touch. Local
    /// positions are relative to the root canvas.
    bool isTouchOverJoystickArea(Vector2& localPosition, Vector2& screenPosition) const;
    /// Returns whether a pixel is in the joystick's area, and outputs its position relative to the root canvas. There
    /// is no area if `joystickArea` is `UserDefined`.
    bool isScreenPointOverArea(Vector2 screenPosition, Vector2& localPosition) const;

    void OnPointerEnter(PointerEventData& data) override;
    void OnPointerDown(PointerEventData& data) override;
    void OnBeginDrag(PointerEventData&) override {}
    void OnDrag(PointerEventData& data) override;
    void OnPointerUp(PointerEventData& data) override;

protected:
    void Awake() override;
    void Start() override;
    void Update() override;
    void SetVisible(bool visible) override;
    void SetActivated() override;

private:
    bool IsDynamic() const { return joystickType == JoystickType::Dynamic; }
    void AppearUnderTouch();
    void PlaceThumb(Vector2 position);
    /// Returns the knob's position in the world.
    Vector2 ThumbInWorld() const;

    /// The knob's anchored position, which is its offset from the joystick's centre.
    Vector2 thumbPosition;
    /// Where the knob was last released: its position in the world, and its offset from the joystick's centre. Only
    /// used if `isNoReturnThumb` is true.
    Vector2 noReturnPosition, noReturnOffset;
    /// Whether a dynamic joystick has captured a finger.
    bool isDynamicActif = false;
};

}  // namespace Quillory
