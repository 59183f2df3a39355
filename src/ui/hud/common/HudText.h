#pragma once

#include <array>

#include "engine/base/Format.h"
#include "engine/base/Ref.h"

namespace Quillory {

class Component;
class Label;
class SceneObject;
struct Color;

/// A text element of a view: either a label, or the proxy of a label that only exists while the window is shown. Calls
/// on an empty `HudText` do nothing.
class HudText {
public:
    HudText() = default;
    /// Returns the text element at `path` below `parent`; empty if either is missing.
    static HudText Find(const SceneObject* parent, std::string_view path);

    explicit operator bool() const { return static_cast<bool>(mText); }

    void SetText(std::string_view text) const;
    /// Shows the formatted text. Doesn't allocate memory if the element is a label.
    template <class... Arguments>
    void SetTextFormat(std::string_view format, const Arguments&... arguments) const {
        SetFormatted(format, std::array<FormatArgument, sizeof...(Arguments)>{FormatArgument(arguments)...});
    }
    std::string_view GetText() const;
    void Show(bool visible) const;
    void SetColor(const Color& color) const;
    /// Returns the label that shows the text. Null if there is none, for example while the window is hidden.
    Label* GetLabel() const;

private:
    void SetFormatted(std::string_view format, std::span<const FormatArgument> arguments) const;

    Ref<Component> mText;
};

}  // namespace Quillory
