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

constexpr size_t kKeptPointers = 16;

struct PointerState : Tracked {
    PointerState() { FrameLoop::Add(FrameStage::Pointer, Bind<&PointerState::Run>(this)); }

    /// State of one pointer. Kept when a finger is lifted, and reused for the next finger with the same ID.
    struct Slot {
        Pointer pointer;
        bool present = false;
    };

    Slot& SlotOf(int id) {
        const auto found = std::ranges::find(slots, id, [](const Slot& slot) { return slot.pointer.Data().pointerId; });
        return found != slots.end() ? *found : slots.emplace_back(Slot{Pointer(id)});
    }

    void Run() {
        for (Slot& slot : slots) slot.present = false;
        for (const Touch& touch : Touches::All()) {
            if (touch.fingerId != Touches::kLookFinger) Follow(touch);
        }
        FollowMouse();
        for (Slot& slot : slots) {
            if (slot.present) continue;
            slot.pointer.Release(false);
            slot.pointer.Leave();
        }
        if (slots.size() > kKeptPointers) std::erase_if(slots, [](const Slot& slot) { return !slot.present; });
        PointerEventData data;
        PointerInput::Send(selected.Get(), &IUpdateSelectedHandler::OnUpdateSelected, data);
    }

    void Follow(const Touch& touch) {
        Slot& slot = SlotOf(touch.fingerId);
        slot.present = true;
        Pointer& pointer = slot.pointer;
        pointer.MoveTo(touch.position, touch.deltaPosition);
        if (touch.phase == TouchPhase::Began) return pointer.Press();
        pointer.Hover();
        if (touch.phase != TouchPhase::Canceled) pointer.Drag();
        if (!touch.IsOver()) return;
        pointer.Release(touch.phase == TouchPhase::Ended);
        // After a release, the mouse still hovers over the object; a finger doesn't.
        if (touch.fingerId != 0 || !IsMouseActive()) pointer.Leave();
    }

    /// Returns whether a mouse is pointing at the UI. On a device without a mouse, the mouse position is always (0, 0).
    static bool IsMouseActive() { return Mouse::Position() != Vector2{} && !Mouse::Captured(); }

    void FollowMouse() {
        if (!IsMouseActive()) return;
        Slot& slot = SlotOf(0);
        if (!std::exchange(slot.present, true)) {
            slot.pointer.Release(false);
            slot.pointer.MoveTo(Mouse::Position(), {});
            slot.pointer.Hover();
        }
        if (Mouse::Wheel() != 0) slot.pointer.Scroll({0, Mouse::Wheel()});
    }

    std::vector<Slot> slots;
    std::vector<PointerHit> topmost;
    Ref<SceneObject> selected;
    Delegate<bool(Vector2)> hitBlocker;
    bool compatibility = true;
};

PointerState& GetPointers() {
    return Runtime::State<PointerState>();
}

bool IsCovered(Vector2 pixel) {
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
    if (!IsCovered(pixel)) GraphicRaycaster::Cast(pixel, hits, SIZE_MAX);
}

PointerHit PointerInput::Raycast(Vector2 pixel) {
    std::vector<PointerHit> hits = std::move(GetPointers().topmost);
    hits.clear();
    if (!IsCovered(pixel)) GraphicRaycaster::Cast(pixel, hits, 1);
    const PointerHit hit = hits.empty() ? PointerHit() : hits.front();
    GetPointers().topmost = std::move(hits);
    return hit;
}

bool PointerInput::IsPointerOverUI(int pointerId) {
    return std::ranges::any_of(GetPointers().slots, [&](const PointerState::Slot& slot) {
        const PointerEventData& data = slot.pointer.Data();
        // Compare with an empty reference instead of null: an object that was destroyed by the press still counts as
        // hit.
        return slot.present && data.pointerId == pointerId &&
               (data.currentHit != Ref<SceneObject>() || IsCovered(data.position));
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
    const Ref<SceneObject> chosen = object;
    PointerEventData data;
    Send(std::exchange(selected, chosen).Get(), &IDeselectHandler::OnDeselect, data);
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
