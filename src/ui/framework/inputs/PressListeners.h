#pragma once

#include "engine/content/FieldList.h"
#include "engine/scene/Methods.h"
#include "engine/ui/scroll/PageSnap.h"
#include "engine/ui/scroll/ScrollRect.h"

namespace Quillory {

/// Callback that receives the object of the calling component.
using ObjectCallback = OwnedDelegate<void(SceneObject&)>;
/// Callback that receives the object of the calling component, and the press's screen position.
using PositionCallback = OwnedDelegate<void(SceneObject&, Vector2)>;

class ClickListener final : public Component, public IPointerClickHandler {
public:
    static ClickListener& Get(SceneObject& object) { return object.GetOrAddComponent<ClickListener>(); }

    ObjectCallback onClick;
    PositionCallback onClickPos;

private:
    void OnPointerClick(PointerEventData& data) override;
};

/// Reports long presses. After a long press, `onLongPressRelease` is called each time the pointer leaves the object or
/// is released, and when the component is destroyed.
class LongPressListener final : public Component,
                                public IPointerDownHandler,
                                public IPointerUpHandler,
                                public IPointerExitHandler {
public:
    static LongPressListener& Get(SceneObject& object) { return object.GetOrAddComponent<LongPressListener>(); }

    PositionCallback onLongPress;
    ObjectCallback onLongPressRelease;
    /// Minimum duration of a long press, in seconds of game time.
    float durationThreshold = 0.01f;

    FIELDS(LongPressListener, durationThreshold)

private:
    void OnPointerDown(PointerEventData& data) override;
    void OnPointerUp(PointerEventData&) override { Release(); }
    void OnPointerExit(PointerEventData&) override { Release(); }
    void OnDestroy() override { Release(); }
    void Update() override;
    void Release();

    bool isPointerDown = false, longPressTriggered = false;
    double timePressStarted = 0;
    Vector2 pos;
};

/// A button that repeats while held: after `delay` seconds, it clicks every `interval` seconds.
class ButtonPress final : public Component,
                          public IPointerDownHandler,
                          public IPointerUpHandler,
                          public IPointerExitHandler {
public:
    float delay = 0.2f, interval = 0.2f;
    ObjectCallback onClick;

    FIELDS(ButtonPress, delay, interval)

private:
    void OnPointerDown(PointerEventData&) override;
    void OnPointerUp(PointerEventData&) override { isDown = false; }
    void OnPointerExit(PointerEventData&) override { isDown = false; }
    void Update() override;

    bool isDown = false;
    double lastIsDownTime = 0, startDownTime = 0;
};

/// Attached to an item of a scroll view: reports taps and forwards drags to the view.
class PointerUpDownListenerForScrollView final : public Component,
                                                 public IPointerDownHandler,
                                                 public IPointerUpHandler,
                                                 public IBeginDragHandler,
                                                 public IDragHandler,
                                                 public IEndDragHandler {
public:
    /// Maximum distance, in pixels, between press and release for the gesture to count as a tap.
    static constexpr float posDeltaThreshold = 5;

    /// Scroll view that receives the drags. If none is assigned, the nearest one among the ancestors is used.
    Ref<ScrollRect> scrollRect;
    Ref<PageSnap> scrollSnap;
    ObjectCallback onPointerDown, onPointerUp_NoDrag, onEndDrag;

    FIELDS(PointerUpDownListenerForScrollView, scrollRect, scrollSnap)

private:
    void Awake() override { OnEnable(); }
    void OnEnable() override;
    void OnPointerDown(PointerEventData& data) override;
    void OnPointerUp(PointerEventData& data) override;
    void OnBeginDrag(PointerEventData& data) override;
    void OnDrag(PointerEventData& data) override;
    void OnEndDrag(PointerEventData& data) override;

    Vector2 lastPointerDownPos;
};

/// Records which of the guide's first two pages the player has seen.
class GuideScroll final : public Component, public IBeginDragHandler, public IEndDragHandler {
public:
    void OnClickPage(int page);

    Ref<ScrollRect> ScrollView;
    /// Whether the player has seen each page, by page number. The first page is 1.
    std::map<int, bool> reportDict;

    FIELDS(GuideScroll, ScrollView)
    METHODS(GuideScroll, OnClickPage)

private:
    void OnBeginDrag(PointerEventData&) override {}
    void OnEndDrag(PointerEventData&) override;
};

}  // namespace Quillory
