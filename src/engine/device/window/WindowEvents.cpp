#include "engine/device/window/WindowEvents.h"

#include <SDL2/SDL.h>

#include "engine/application/Application.h"
#include "engine/application/Screen.h"
#include "engine/input/Keyboard.h"
#include "engine/input/Mouse.h"
#include "engine/input/Touches.h"
#include "engine/math/Numbers.h"

namespace Quillory {

namespace {

// clang-format off
constexpr std::pair<SDL_Keycode, KeyCode> kNamedKeys[] = {
    {SDLK_UP, KeyCode::Up}, {SDLK_DOWN, KeyCode::Down}, {SDLK_RIGHT, KeyCode::Right}, {SDLK_LEFT, KeyCode::Left},
    {SDLK_INSERT, KeyCode::Insert}, {SDLK_HOME, KeyCode::Home}, {SDLK_END, KeyCode::End},
    {SDLK_PAGEUP, KeyCode::PageUp}, {SDLK_PAGEDOWN, KeyCode::PageDown}, {SDLK_KP_ENTER, KeyCode::KeypadEnter},
    {SDLK_LSHIFT, KeyCode::LeftShift}, {SDLK_RSHIFT, KeyCode::RightShift}, {SDLK_LCTRL, KeyCode::LeftControl},
    {SDLK_RCTRL, KeyCode::RightControl}, {SDLK_LALT, KeyCode::LeftAlt}, {SDLK_RALT, KeyCode::RightAlt},
    {SDLK_AC_BACK, KeyCode::Escape}};
// clang-format on

struct NamedButton {
    uint8_t number;
    MouseButton button;
    std::string_view name;
};

constexpr NamedButton kMouseButtons[] = {{SDL_BUTTON_LEFT, MouseButton::Left, "Mouse Left"},
                                         {SDL_BUTTON_RIGHT, MouseButton::Right, "Mouse Right"},
                                         {SDL_BUTTON_MIDDLE, MouseButton::Middle, "Mouse Middle"}};

KeyCode CodeOf(SDL_Keycode key) {
    if (key > 0 && key <= SDLK_DELETE) return KeyCode(key);
    if (key >= SDLK_F1 && key <= SDLK_F12) return KeyCode(int(KeyCode::F1) + key - SDLK_F1);
    const auto* named = std::ranges::find(kNamedKeys, key, [](const auto& entry) { return entry.first; });
    return named == std::end(kNamedKeys) ? KeyCode::None : named->second;
}

/// Returns the centre of a pixel. `y` counts pixels from the top of the window.
Vector2 FromTop(int x, int y) {
    return {float(x) + 0.5f, float(Screen::Height() - y) - 0.5f};
}

/// Returns whether the event is the press of a key that types a character. SDL reports the character directly after it.
bool IsCharacterKey(const SDL_Event& event) {
    if (event.type != SDL_KEYDOWN || event.key.keysym.mod & KMOD_CTRL) return false;
    const KeyCode code = CodeOf(event.key.keysym.sym);
    // The keys of the numeric keypad and of other alphabets have no code.
    return code == KeyCode::None || (code >= KeyCode::Space && code < KeyCode::Delete);
}

/// Returns the events since the last call. In Korean, a key such as Space or Return also completes the last syllable.
/// SDL reports this key first, and then the syllable, so the syllable is moved before it. Otherwise, the space would be
/// inserted before the syllable, and Return would send a message without it.
std::vector<SDL_Event> TakeEvents() {
    std::vector<SDL_Event> events;
    for (SDL_Event event; SDL_PollEvent(&event);) {
        auto position = events.end();
        const bool isTypedByKey = !events.empty() && IsCharacterKey(events.back());
        // If several keys were pressed, the first one has completed the syllable.
        if (event.type == SDL_TEXTINPUT && !isTypedByKey)
            position = std::ranges::find(events, SDL_KEYDOWN, &SDL_Event::type);
        events.insert(position, event);
    }
    return events;
}

}  // namespace

void WindowEvents::Pump() {
    // Apply the settings that the game may have changed since the last frame.
    if (Mouse::Captured() != bool(SDL_GetRelativeMouseMode())) SDL_SetRelativeMouseMode(SDL_bool(Mouse::Captured()));
    UpdateTextInput();
    const bool maySleep = Application::Current().screenSleeps;
    if (maySleep != bool(SDL_IsScreenSaverEnabled())) {
        if (maySleep) SDL_EnableScreenSaver();
        else SDL_DisableScreenSaver();
    }

    for (const SDL_Event& event : TakeEvents()) Handle(event);
    mControls.SetEnabled(mFocused && !mUsesTouchscreen);
}

void WindowEvents::UpdateTextInput() {
    // Only enable text input while the player is typing. Otherwise, input methods would intercept the movement keys.
    const bool isTyping = Keyboard::TextReceiver();
    if (isTyping != bool(SDL_IsTextInputActive())) {
        if (isTyping) SDL_StartTextInput();
        else SDL_StopTextInput();
        // SDL only follows the window while text input is enabled, so report the area again after that.
        mCaretArea = {};
    }

    if (!isTyping) return;
    // SDL measures from the top left.
    const Rect& caret = Keyboard::CaretArea();
    const Rect area{caret.x, float(Screen::Height()) - caret.YMax(), 1, caret.height};
    if (std::exchange(mCaretArea, area) == area) return;
    const SDL_Rect pixels{ToInt(area.x), ToInt(area.y), ToInt(area.width), ToInt(area.height)};
    SDL_SetTextInputRect(&pixels);
}

void WindowEvents::Handle(const SDL_Event& event) {
    switch (event.type) {
        case SDL_QUIT: return Application::Quit();
        case SDL_KEYDOWN:
        case SDL_KEYUP: return HandleKey(event);
        case SDL_TEXTINPUT: return Keyboard::Type(event.text.text);
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP: return HandleButton(event);
        case SDL_MOUSEWHEEL: return Mouse::Scroll(event.wheel.preciseY);
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP: return HandleFinger(event);
        case SDL_MOUSEMOTION: {
            if (!Mouse::Captured()) return Mouse::MoveTo(FromTop(event.motion.x, event.motion.y));
            const Vector2 delta{float(event.motion.xrel), float(-event.motion.yrel)};
            mControls.Look(delta);
            return Mouse::MoveBy(delta);
        }
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED)
                Screen::SetSize(event.window.data1, event.window.data2);
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) mFocused = true;
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) {
                mFocused = false;
                ReleaseAll();
            }
    }
}

void WindowEvents::HandleKey(const SDL_Event& event) {
    const SDL_Keysym& key = event.key.keysym;
    const KeyCode code = CodeOf(key.sym);
    if (event.type == SDL_KEYUP) {
        if (code != KeyCode::None) Keyboard::Release(code);
        return mControls.Release(SDL_GetScancodeName(key.scancode));
    }
    // Only text fields need the repeated presses of a held key.
    if (event.key.repeat && !Keyboard::TextReceiver()) return;
    if (code != KeyCode::None) Keyboard::Press(code);
    mControls.Press(SDL_GetScancodeName(key.scancode));
    if (code == KeyCode::V && key.mod & KMOD_CTRL && Keyboard::TextReceiver()) {
        const std::unique_ptr<char, void (*)(void*)> pasted(SDL_GetClipboardText(), &SDL_free);
        if (pasted) Keyboard::Type(pasted.get());
    }
}

void WindowEvents::HandleButton(const SDL_Event& event) {
    const auto* named = std::ranges::find(kMouseButtons, event.button.button, &NamedButton::number);
    if (named == std::end(kMouseButtons)) return;
    if (!Mouse::Captured()) Mouse::MoveTo(FromTop(event.button.x, event.button.y));
    if (event.type == SDL_MOUSEBUTTONDOWN) {
        mUsesTouchscreen = false;
        Mouse::Press(named->button);
        mControls.Press(named->name);
    } else {
        Mouse::Release(named->button);
        mControls.Release(named->name);
    }
}

void WindowEvents::HandleFinger(const SDL_Event& event) {
    const SDL_TouchFingerEvent& touch = event.tfinger;
    // Ignore touchpads, which also report fingers.
    if (SDL_GetTouchDeviceType(touch.touchId) != SDL_TOUCH_DEVICE_DIRECT) return;
    const bool begins = event.type == SDL_FINGERDOWN;
    // The index of a touch in `mFingers` is our own ID of the touch. A new touch gets the first free one.
    std::optional<int64_t> wanted;
    if (!begins) wanted = touch.fingerId;
    const auto slot = std::ranges::find(mFingers, wanted);
    if (slot == mFingers.end()) return;
    const auto finger = int32_t(slot - mFingers.begin());
    const Vector2 position{touch.x * float(Screen::Width()), (1 - touch.y) * float(Screen::Height())};
    if (begins) {
        *slot = touch.fingerId;
        mUsesTouchscreen = true;
        return Touches::Press(finger, position);
    }
    Touches::Move(finger, position);
    if (event.type != SDL_FINGERUP) return;
    Touches::Release(finger);
    slot->reset();
}

/// Releases all touches and mouse buttons when the window loses focus. SDL releases the keys itself.
void WindowEvents::ReleaseAll() {
    for (int32_t finger = 0; finger < int32_t(mFingers.size()); ++finger) Touches::Cancel(finger);
    mFingers.fill(std::nullopt);
    for (const NamedButton& named : kMouseButtons) Mouse::Release(named.button);
}

}  // namespace Quillory
