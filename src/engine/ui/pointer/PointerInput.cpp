#include "engine/ui/pointer/PointerInput.h"

#include "engine/application/Screen.h"
#include "engine/base/Runtime.h"
#include "engine/input/Mouse.h"
#include "engine/input/Touches.h"
#include "engine/render/Camera.h"
#include "engine/scene/FrameLoop.h"
#include "engine/ui/pointer/GraphicRaycaster.h"
#include "engine/ui/pointer/Pointer.h"

namespace Quillory {

namespace {

/// The slots of lifted fingers are removed when there are more slots than this.
constexpr size_t kMaxKeptSlots = 16;
/// ID of the touch that `Mouse` simulates while the left button is held. A real finger can also have this ID.
constexpr int kMouseFinger = 0;

struct PointerState : Tracked {
    PointerState() { FrameLoop::Add(FrameStage::Pointer, Bind<&PointerState::Run>(this)); }

    /// State of one pointer. Kept when a finger is lifted, and reused for the next finger with the same ID.
    struct Slot {
        Pointer pointer;
        /// Whether the finger touches the screen in the current frame, or the mouse is active.
        bool present = false;
    };

    Slot& SlotOf(int id) {
        const auto found = std::ranges::find(slots, id, [](const Slot& slot) { return slot.pointer.Data().pointerId; });
        return found != slots.end() ? *found : slots.emplace_back(Slot{Pointer(id)});
    }

    /// Called at the start of each frame. Sends the events of all fingers and of the mouse.
    void Run() {
        // `Follow` and `FollowMouse` set `present` again. The finger that turns the view never presses a widget.
        for (Slot& slot : slots) slot.present = false;
        for (const Touch& touch : Touches::All()) {
            if (touch.fingerId != Touches::kLookFinger) Follow(touch);
        }
        FollowMouse();

        // The other fingers have disappeared. Usually, they have already been released.
        for (Slot& slot : slots) {
            if (slot.present) continue;
            slot.pointer.Release(/*mayClick=*/false);
            slot.pointer.Leave();
        }
        if (slots.size() > kMaxKeptSlots) std::erase_if(slots, [](const Slot& slot) { return !slot.present; });

        PointerEventData data;
        PointerInput::Send(selected.Get(), &IUpdateSelectedHandler::OnUpdateSelected, data);
    }

    /// Moves, presses or releases the finger's pointer, according to the phase of the touch.
    void Follow(const Touch& touch) {
        Slot& slot = SlotOf(touch.fingerId);
        slot.present = true;
        Pointer& pointer = slot.pointer;
        pointer.MoveTo(touch.position, touch.deltaPosition);
        if (touch.phase == TouchPhase::Began) return pointer.Press();
        pointer.Hover();
        if (touch.phase != TouchPhase::Canceled) pointer.Drag();
        if (!touch.IsOver()) return;

        pointer.Release(/*mayClick=*/touch.phase == TouchPhase::Ended);
        // After a release, the mouse still hovers over the object; a finger doesn't. On a device without a mouse, the
        // ID belongs to a finger.
        const bool isMouse = touch.fingerId == kMouseFinger && IsMouseActive();
        if (!isMouse) pointer.Leave();
    }

    /// Returns whether a mouse is pointing at the UI. On a device without a mouse, the mouse position is always (0, 0).
    static bool IsMouseActive() { return Mouse::Position() != Vector2{} && !Mouse::Captured(); }

    /// Lets the mouse hover over objects, and sends the movement of its wheel.
    void FollowMouse() {
        if (!IsMouseActive()) return;
        Slot& slot = SlotOf(kMouseFinger);
        // While the left button is held, the mouse is a touch, so `Follow` has already moved the pointer. Otherwise,
        // the mouse only hovers.
        const bool isTouch = slot.present;
        if (!isTouch) {
            slot.present = true;
            // Usually, this does nothing: `Follow` releases the pointer, unless the touch has disappeared.
            slot.pointer.Release(/*mayClick=*/false);
            slot.pointer.MoveTo(Mouse::Position(), /*delta=*/{});
            slot.pointer.Hover();
        }
        if (Mouse::Wheel() != 0) slot.pointer.Scroll({0, Mouse::Wheel()});
    }

    std::vector<Slot> slots;
    /// List that is reused by each call of `PointerInput::Raycast`.
    std::vector<PointerHit> topmost;
    Ref<SceneObject> selected;
    Delegate<bool(Vector2)> hitBlocker;
    bool compatibility = true;
};

PointerState& GetPointers() {
    return Runtime::State<PointerState>();
}

/// Returns whether something in front of all canvases covers the pixel (see `PointerInput::SetHitBlocker`).
bool IsHitBlocked(Vector2 pixel) {
    return GetPointers().hitBlocker.CallOr(false, pixel);
}

}  // namespace

void PointerInput::Start() {
    GetPointers();
}

float PointerInput::TapTolerance() {
    return std::max(kDragThreshold, static_cast<float>(Screen::Height()) / 54);
}

void PointerInput::RaycastAll(Vector2 pixel, std::vector<PointerHit>& hits) {
    hits.clear();
    if (!IsHitBlocked(pixel)) GraphicRaycaster::Cast(pixel, hits, /*maxHits=*/SIZE_MAX);
}

PointerHit PointerInput::Raycast(Vector2 pixel) {
    // Take the reused list out of the shared state in the meantime, because a raycast filter may call this function.
    std::vector<PointerHit> hits = std::move(GetPointers().topmost);
    hits.clear();
    if (!IsHitBlocked(pixel)) GraphicRaycaster::Cast(pixel, hits, /*maxHits=*/1);
    const PointerHit hit = hits.empty() ? PointerHit() : hits.front();
    GetPointers().topmost = std::move(hits);
    return hit;
}

bool PointerInput::IsPointerOverUI(int pointerId) {
    return std::ranges::any_of(GetPointers().slots, [&](const PointerState::Slot& slot) {
        const PointerEventData& data = slot.pointer.Data();
        if (!slot.present || data.pointerId != pointerId) return false;
        // Compare with an empty reference instead of null: an object that was destroyed by the press still counts as
        // hit. Where hits are blocked, the pointer is over a UI in front of all canvases, and hits no object.
        return data.currentHit != Ref<SceneObject>() || IsHitBlocked(data.position);
    });
}

bool PointerInput::HasClicked(int pointerId) {
    return std::ranges::any_of(GetPointers().slots, [&](const PointerState::Slot& slot) {
        return slot.present && slot.pointer.Data().pointerId == pointerId && slot.pointer.HasClicked();
    });
}

void PointerInput::PressAgain(const SceneObject& object) {
    for (PointerState::Slot& slot : GetPointers().slots) slot.pointer.PressAgain(object);
}

SceneObject* PointerInput::Selected() {
    return GetPointers().selected.Get();
}

void PointerInput::SetSelected(SceneObject* object) {
    Ref<SceneObject>& selected = GetPointers().selected;
    if (selected == object) return;
    const Ref<SceneObject> deselected = selected, chosen = object;
    selected = chosen;
    PointerEventData data;
    Send(deselected.Get(), &IDeselectHandler::OnDeselect, data);
    // Skip this if the callback has selected another object.
    if (selected == chosen) Send(chosen.Get(), &ISelectHandler::OnSelect, data);
}

void PointerInput::SetHitBlocker(const Delegate<bool(Vector2)>& blocks) {
    GetPointers().hitBlocker = blocks;
}

bool PointerInput::UICompatibility() {
    return GetPointers().compatibility;
}

void PointerInput::SetUICompatibility(bool compatible) {
    GetPointers().compatibility = compatible;
}

}  // namespace Quillory
