#pragma once

#include <span>
#include <string>

#include "engine/math/Color.h"
#include "engine/math/Rect.h"
#include "engine/text/Font.h"
#include "engine/ui/Alignment.h"

namespace Quillory {

class Component;
class Overlay;
struct GuiState;
struct VertexStream;

struct GuiStyle {
    int fontSize = 16;
    Color textColor = Color::White();
    FontStyle fontStyle = FontStyle::Normal;
    /// If empty, the control's default alignment is used.
    std::optional<Alignment> alignment;
};

struct GuiControl {
    enum class Kind { Label, Box, Button, Toggle, Slider, Choice };

    Kind kind = Kind::Label;
    std::string text;
    Rect rect;
    Color textColor;
};

/// Immediate-mode GUI for developer tools. It is drawn above all canvases, and handles clicks and touches before they
/// do. Rectangles are in pixels, measured from the top left of the screen. A control is identified by its rectangle,
/// which should therefore stay the same in each frame.
class Gui {
public:
    void Label(const Rect& rect, std::string_view text, const GuiStyle& style = {});
    void Box(const Rect& rect, std::string_view title = {}, const GuiStyle& style = {});
    /// Returns true in the frame in which the button is clicked.
    bool Button(const Rect& rect, std::string_view text, const GuiStyle& style = {});
    /// Adds a check box. Returns its new value, which differs from `value` in the frame in which it is clicked.
    bool Toggle(const Rect& rect, bool value, std::string_view text, const GuiStyle& style = {});
    /// Adds a slider and returns its new value. If a limit is infinite or NaN, the slider is invisible and returns
    /// `value`.
    float Slider(const Rect& rect, float value, float min, float max);
    /// Adds a grid of buttons, row by row, of which one is chosen. `chosen` is the index of this button. Returns the
    /// new index.
    int ChoiceGrid(const Rect& rect, int chosen, std::span<const std::string_view> texts, int columns,
                   const GuiStyle& style = {});

    /// Returns the controls of the last frame, in the order in which they were added.
    static std::span<const GuiControl> Controls();
    /// Returns the last frame's controls as triangles, to be drawn with the text shader. Positions are in pixels from
    /// the bottom left. Null if there are no controls.
    static const VertexStream* GetMesh();

private:
    friend class Overlay;
    friend struct GuiState;

    explicit Gui(GuiState& state) : mState(state) {}
    static void Add(Component& owner, Overlay& overlay);
    /// Adds a button with the given text. `lit` highlights it, for example as the chosen option. Returns whether it was
    /// clicked.
    bool Pressable(GuiControl::Kind kind, const Rect& rect, std::string_view text, const GuiStyle& style, bool lit);

    GuiState& mState;
};

}  // namespace Quillory
