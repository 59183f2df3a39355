/*
 * Simulates touches and typing, and runs frames through a callback so that the game reacts to each
 * step. The calls that take a path all go through `Press`, which tests whether the object can be
 * hit and returns a failure before sending a touch. `mFingers` keeps the last position of each
 * finger, and `Move` starts from it, so press a finger before moving it. After `Press` or
 * `PressAt`, the finger stays down until `Release`.
 */
#include "engine/ui/testing/UIDriver.h"

#include "engine/application/Screen.h"
#include "engine/gui/Gui.h"
#include "engine/input/Keyboard.h"
#include "engine/input/Touches.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/pointer/PointerInput.h"

namespace Quillory {

// The centre of the rectangle is in local space and may differ from the object's origin. An object
// without a `RectTransform` uses its origin instead.
Vector2 UIDriver::MiddleOf(const SceneObject& object) {
    const Transform& transform = object.GetTransform();
    const RectTransform* rectangle = RectTransform::Of(transform);
    const Vector2 middle = rectangle ? rectangle->GetRect().Center() : Vector2{};
    const Canvas* canvas = Canvas::Nearest(transform);
    return RectTransform::WorldToScreenPoint(transform.TransformPoint({middle.x, middle.y, 0}),
                                             canvas ? canvas->EventCamera() : nullptr);
}

UIDriver::Result UIDriver::Press(std::string_view path, int finger) {
    const auto fail = [&] { return ::testing::AssertionFailure() << path; };
    // Run a frame first: an object that was just shown doesn't have its final position yet.
    mRunFrame();
    const SceneObject* object = SceneObject::Find(path);
    if (!object) return fail() << " does not exist or is not active";
    const Vector2 pixel = MiddleOf(*object);
    if (!Rect{0, 0, float(Screen::Width()), float(Screen::Height())}.Contains(pixel))
        return fail() << " is off the screen";
    if (CanvasGroup::AlphaAt(object->GetTransform()) == 0) return fail() << " is faded out";
    const Ref<SceneObject> hit = PointerInput::Raycast(pixel).object;
    if (!hit) return fail() << " receives no hits";
    // A hit on a descendant also counts, such as the label inside a button.
    if (!hit->GetTransform().IsChildOf(object->GetTransform())) return fail() << " is covered by " << hit->Name();
    PressAt(pixel, finger);
    return ::testing::AssertionSuccess();
}

UIDriver::Result UIDriver::Tap(std::string_view path, int finger) {
    return Hold(path, 0, finger);
}

UIDriver::Result UIDriver::Hold(std::string_view path, int frames, int finger) {
    Result pressed = Press(path, finger);
    if (!pressed) return pressed;
    // These frames are in addition to one before the press, one after it and one after the
    // release. `Hold` with 10 frames therefore runs 13, and `Tap` runs 3.
    for (int frame = 0; frame < frames; ++frame) mRunFrame();
    Release(finger);
    return pressed;
}

UIDriver::Result UIDriver::Drag(std::string_view path, Vector2 movement, int frames, int finger) {
    Result pressed = Press(path, finger);
    if (!pressed) return pressed;
    Move(movement, frames, finger);
    Release(finger);
    return pressed;
}

UIDriver::Result UIDriver::Type(std::string_view path, std::string_view text) {
    Result tapped = Tap(path);
    if (!tapped) return tapped;
    // Check this only after the tap, because an `InputField` becomes the text receiver when it
    // handles the press.
    if (!Keyboard::TextReceiver()) return ::testing::AssertionFailure() << path << " accepts no text";
    Keyboard::Type(text);
    mRunFrame();
    return tapped;
}

UIDriver::Result UIDriver::TapControl(std::string_view text) {
    for (const GuiControl& control : Gui::Controls()) {
        if (control.text != text || control.kind == GuiControl::Kind::Label) continue;
        // Control rectangles are measured from the top, but touches from the bottom. On a screen
        // 1080 high, y = 100 becomes 980.
        const Vector2 pixel{control.rect.Center().x, float(Screen::Height()) - control.rect.Center().y};
        if (!Rect{0, 0, float(Screen::Width()), float(Screen::Height())}.Contains(pixel)) break;
        TapAt(pixel);
        return ::testing::AssertionSuccess();
    }
    return ::testing::AssertionFailure() << "no control on the screen has the text " << text;
}

void UIDriver::PressAt(Vector2 pixel, int finger) {
    Touches::Press(finger, mFingers[finger] = pixel);
    mRunFrame();
}

void UIDriver::Move(Vector2 movement, int frames, int finger) {
    const Vector2 from = mFingers[finger];
    for (int frame = 1; frame <= frames; ++frame) {
        // Each position is calculated from the start, so rounding errors don't add up. A movement
        // of 100 in 5 frames gives offsets of 20, 40, 60, 80 and 100.
        Touches::Move(finger, mFingers[finger] = from + movement * float(frame) / float(frames));
        mRunFrame();
    }
}

void UIDriver::Release(int finger) {
    Touches::Release(finger);
    mRunFrame();
}

void UIDriver::TapAt(Vector2 pixel, int finger) {
    PressAt(pixel, finger);
    Release(finger);
}

}  // namespace Quillory
