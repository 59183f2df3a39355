/*
 * Keeps the screen's size, insets and requested resolution in one state per run, and derives the
 * other values from them on each call. A new size therefore takes effect everywhere without
 * further updates. Only a change of size notifies the listeners; the other setters just store
 * their values.
 */
#include "engine/application/Screen.h"

#include "engine/base/CallGuarded.h"
#include "engine/base/Runtime.h"
#include "engine/base/StableList.h"

namespace Quillory {

namespace {

struct ScreenState {
    int width = 1280;
    int height = 720;
    /// Left, bottom, right, top.
    Vector4 insets;
    Resolution display, requested;
    StableList<Delegate<void()>> listeners;
};

ScreenState& TheScreen() {
    return Runtime::State<ScreenState>();
}

}  // namespace

int Screen::Width() {
    return TheScreen().width;
}

int Screen::Height() {
    return TheScreen().height;
}

void Screen::SetSize(int width, int height) {
    ScreenState& state = TheScreen();
    // Both sides stay above 0, which `SceneResolution` relies on when it divides by the height.
    if (width <= 0 || height <= 0 || (width == state.width && height == state.height)) return;
    state.width = width;
    state.height = height;
    // The new size is stored first, so listeners can already read it. An exception from one of
    // them is logged and doesn't keep the others from being called.
    state.listeners.ForEach(
        [](const Delegate<void()>& changed) { CallGuarded(typeid(Screen), "OnSizeChange", changed); });
}

Rect Screen::SafeArea() {
    const Rect all{0, 0, float(Width()), float(Height())};
    const Vector4& insets = TheScreen().insets;
    // Insets larger than the screen put the maximum below the minimum, which leaves no area.
    const Rect safe = all.Intersection(Rect::MinMax({insets.x, insets.y}, all.Max() - Vector2{insets.z, insets.w}));
    return safe.Empty() ? all : safe;
}

void Screen::SetSafeInsets(float left, float bottom, float right, float top) {
    TheScreen().insets = {left, bottom, right, top};
}

ScreenOrientation Screen::Orientation() {
    return Width() >= Height() ? ScreenOrientation::LandscapeLeft : ScreenOrientation::Portrait;
}

Resolution Screen::DisplaySize() {
    const Resolution& display = TheScreen().display;
    return display.width > 0 && display.height > 0 ? display : Resolution{Width(), Height()};
}

void Screen::SetDisplaySize(Resolution size) {
    TheScreen().display = size;
}

Resolution Screen::SceneResolution() {
    const int asked = TheScreen().requested.height;
    const int height = asked > 0 ? std::min(asked, Height()) : Height();
    // For a screen of 2400 x 1080 and a requested height of 900, the width is 2400 * 900 / 1080 =
    // 2000. The product is computed in 64 bits, because it could overflow an `int`. Very narrow
    // screens still get a width of 1.
    return {std::max(1, static_cast<int>(int64_t(Width()) * height / Height())), height};
}

void Screen::SetResolution(int width, int height) {
    TheScreen().requested = {width, height};
}

Resolution Screen::RequestedResolution() {
    return TheScreen().requested;
}

void Screen::OnSizeChange(const Delegate<void()>& changed) {
    TheScreen().listeners.Add(changed);
}

void Screen::RemoveOnSizeChange(const Delegate<void()>& changed) {
    TheScreen().listeners.Remove(changed);
}

}  // namespace Quillory
