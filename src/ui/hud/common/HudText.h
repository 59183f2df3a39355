#pragma once

#include <array>

#include "engine/base/Format.h"
#include "engine/base/Ref.h"

namespace Quillory {

class Component;
class Label;
class SceneObject;
struct Color;

/// A text that a view keeps: a label, or the proxy of one that is only there while the window is shown. An empty one
/// takes every call.
class HudText {
public:
    HudText() = default;
    /// The text of the object at this path below `parent`; empty when either is missing.
    static HudText Find(const SceneObject* parent, std::string_view path);

    explicit operator bool() const { return static_cast<bool>(mText); }

    void SetText(std::string_view text) const;
    /// Fills the arguments into the format and shows that; allocates nothing for a label.
    template <class... Arguments>
    void SetTextFormat(std::string_view format, const Arguments&... arguments) const {
        SetFormatted(format, std::array<FormatArgument, sizeof...(Arguments)>{FormatArgument(arguments)...});
    }
    std::string_view GetText() const;
    void Show(bool shown) const;
    void SetColor(const Color& color) const;
    /// The label itself, or the one that the text's proxy has borrowed.
    Label* GetLabel() const;

private:
    void SetFormatted(std::string_view format, std::span<const FormatArgument> arguments) const;

    Ref<Component> mText;
};

}  // namespace Quillory
