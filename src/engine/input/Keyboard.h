#pragma once

#include <span>
#include <string_view>

#include "engine/math/Rect.h"

namespace Quillory {

class Tracked;

/// The code of a character key is its character, in lower case.
enum class KeyCode {
    None = 0,
    Backspace = 8,
    Tab = 9,
    Return = 13,
    Escape = 27,
    Space = 32,
    Zero = '0',
    One,
    Two,
    Three,
    Four,
    Five,
    Six,
    Seven,
    Eight,
    Nine,
    BackQuote = '`',
    A = 'a',
    B,
    C,
    D,
    E,
    F,
    G,
    H,
    I,
    J,
    K,
    L,
    M,
    N,
    O,
    P,
    Q,
    R,
    S,
    T,
    U,
    V,
    W,
    X,
    Y,
    Z,
    Delete = 127,
    Up = 256,
    Down,
    Right,
    Left,
    Insert,
    Home,
    End,
    PageUp,
    PageDown,
    F1,
    F2,
    F3,
    F4,
    F5,
    F6,
    F7,
    F8,
    F9,
    F10,
    F11,
    F12,
    LeftShift,
    RightShift,
    LeftControl,
    RightControl,
    LeftAlt,
    RightAlt,
    KeypadEnter,
    Count
};

/// Either a key press, which may be an automatic repeat, or a typed character.
struct KeyStroke {
    KeyCode key = KeyCode::None;
    char32_t character = 0;
    bool shift = false, control = false;
};

/// The device's keys. `Escape` is also the back key of mobile devices. Presses and releases take effect at the start of
/// the next frame. If a key is pressed and released between two frames, both `WentDown` and `WentUp` are true in the
/// next frame.
class Keyboard {
public:
    static bool IsDown(KeyCode key);
    /// Returns whether the key was pressed in this frame.
    static bool WentDown(KeyCode key);
    /// Returns whether the key was released in this frame.
    static bool WentUp(KeyCode key);
    /// Returns this frame's key presses and typed characters, in order.
    static std::span<const KeyStroke> Strokes();

    /// Returns the input field that receives typed text, or null. While text is being typed, keys shouldn't control the
    /// game.
    static const Tracked* TextReceiver();
    static void SetTextReceiver(const Tracked* receiver);
    /// Returns the area of the text receiver's caret, in pixels from the bottom left. Input methods for Chinese, Korean
    /// and similar languages show the text that is being composed next to it.
    static const Rect& CaretArea();
    static void SetCaretArea(const Rect& area);

    /// The window calls these functions to report key events, and tests call them to simulate events.
    static void Press(KeyCode key);
    static void Release(KeyCode key);
    /// Adds text that was typed, composed by an input method, or pasted from the clipboard.
    static void Type(std::string_view text);
};

}  // namespace Quillory
