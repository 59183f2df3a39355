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

ScreenState& State() {
    return Runtime::State<ScreenState>();
}

}  // namespace

int Screen::Width() {
    return State().width;
}

int Screen::Height() {
    return State().height;
}

void Screen::SetSize(int width, int height) {
    ScreenState& state = State();
    if (width <= 0 || height <= 0 || (width == state.width && height == state.height)) return;
    state.width = width;
    state.height = height;
    state.listeners.Walk(Additions::Wait, [](const Delegate<void()>& changed) {
        if (changed.Alive()) Guarded(typeid(Screen), "OnSizeChange", changed);
    });
}

void Screen::OnSizeChange(const Delegate<void()>& changed) {
    State().listeners.Add(changed);
}

void Screen::RemoveOnSizeChange(const Delegate<void()>& changed) {
    State().listeners.Remove(changed);
}

}  // namespace Quillory
