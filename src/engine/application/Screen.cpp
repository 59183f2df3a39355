#include "engine/application/Screen.h"

#include "engine/base/Guarded.h"
#include "engine/base/Runtime.h"
#include "engine/base/StableList.h"

namespace Quillory {

namespace {

struct ScreenState {
    int width = 1280;
    int height = 720;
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
    if (width <= 0 || height <= 0 || (width == state.width && height == state.height)) return;
    state.width = width;
    state.height = height;
    state.listeners.Walk(Additions::Wait, [](const Delegate<void()>& changed) {
        if (changed.Alive()) Guarded(typeid(Screen), "OnSizeChange", changed);
    });
}

void Screen::OnSizeChange(const Delegate<void()>& changed) {
    TheScreen().listeners.Add(changed);
}

void Screen::RemoveOnSizeChange(const Delegate<void()>& changed) {
    TheScreen().listeners.Remove(changed);
}

}  // namespace Quillory
