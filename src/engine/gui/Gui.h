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
    /// Left out: as suits the control.
    std::optional<Alignment> alignment;
};

struct GuiControl {
    enum class Kind { Label, Box, Button, Toggle, Slider, Choice };

    Kind kind = Kind::Label;
    std::string text;
    Rect rect;
    Color textColor;
};

/// The immediate-mode GUI of the developer tools. It lies above every canvas and takes the pointer first. Rectangles
/// are pixels from the top left of the screen; a control is known by its rectangle from one frame to the next.
class Gui {
public:
    void Label(const Rect& rect, std::string_view text, const GuiStyle& style = {});
    void Box(const Rect& rect, std::string_view title = {}, const GuiStyle& style = {});
    /// True in the frame in which a press is released on it.
    bool Button(const Rect& rect, std::string_view text, const GuiStyle& style = {});
    /// These three give the new value.
    bool Toggle(const Rect& rect, bool value, std::string_view text, const GuiStyle& style = {});
    float Slider(const Rect& rect, float value, float least, float most);
    int ChoiceGrid(const Rect& rect, int chosen, std::span<const std::string_view> texts, int columns,
                   const GuiStyle& style = {});

    /// Those of the last frame, in their order.
    static std::span<const GuiControl> Controls();
    /// Their triangles for the text shader, in pixels from the bottom left; none while no component has an overlay.
    static const VertexStream* Picture();

private:
    friend class Overlay;
    friend struct GuiState;

    explicit Gui(GuiState& state) : mState(state) {}
    static void Add(Component& owner, Overlay& overlay);
    bool Pressable(GuiControl::Kind kind, const Rect& rect, std::string_view text, const GuiStyle& style, bool lit);

    GuiState& mState;
};

}  // namespace Quillory
