#pragma once

#include <span>
#include <string_view>

namespace Quillory {

class Tracked;

/// Keys that print something have the code of their lower-case letter or sign.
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

/// A press of a key, also a repeated one, or else a typed character.
struct KeyStroke {
    KeyCode key = KeyCode::None;
    char32_t character = 0;
    bool shift = false, control = false;
};

/// The keys of the device; its back key is `Escape`. A press or release counts from the start of the next frame, and
/// a key that was pressed and released between two frames still went down in one.
class Keyboard {
public:
    static bool IsDown(KeyCode key);
    /// In this frame.
    static bool WentDown(KeyCode key);
    static bool WentUp(KeyCode key);
    /// Those of this frame, in their order.
    static std::span<const KeyStroke> Strokes();

    /// The input field that takes what is typed, if any: meanwhile keys should steer nothing.
    static const Tracked* Typist();
    static void SetTypist(const Tracked* typist);

    /// The window reports its keys here; a test presses its own.
    static void Press(KeyCode key);
    static void Release(KeyCode key);
    /// What the keys, an input method or the clipboard wrote.
    static void Type(std::string_view text);
};

}  // namespace Quillory
