#include "core/lua/binding/ScriptExport.h"
#include "core/strings/ParseNumber.h"
#include "engine/text/RichText.h"
#include "engine/text/Text.h"
#include "engine/ui/widgets/InputField.h"
#include "ui/framework/helpers/TextHelpers.h"
#include "ui/framework/texts/TMPTextProxy.h"

namespace Quillory {

/// A format string argument. Numbers stay numbers, so that formats such as "{0:00}" work.
template <>
struct ScriptType<FormatArgument> {
    static Fit Fits(ScriptStack stack, int position) { return ScriptType<std::string_view>::Fits(stack, position); }
    static FormatArgument Read(ScriptStack stack, int position) {
        const bool isNumber = stack.TypeOf(position) == ScriptStack::Type::Number;
        const auto text = ScriptType<std::string_view>::Read(stack, position);
        if (const auto whole = isNumber ? ParseInteger<int64_t>(text) : std::nullopt) return *whole;
        // Parse the number as printed by Lua, to avoid the rounding errors of the binary value.
        if (const auto real = isNumber ? ParseDecimal<double>(text) : std::nullopt) return *real;
        return text;
    }
};

namespace {

/// The variant of `GetTextWidth` for scripts that pass a third argument. Returns the width of the widest line, and the
/// number of non-empty lines.
std::tuple<float, int> WidthAndLines(const Text& text, std::string_view content, int) {
    int lines = 0;
    const float width = GetTextWidth(text, content, lines);
    return {width, lines};
}

template <class Target>
void FastSetTextColor(Target* text, float r, float g, float b) {
    if (text) text->SetColor({r, g, b, 1});
}

template <class Target>
void FastSetTextSize(Target* text, int iSize) {
    if (text) text->SetFontSize(static_cast<float>(iSize));
}

Label* LabelToFormat(RichText& text) {
    return &text;
}

/// Returns null while the proxy's window is hidden, because the proxy has no label then.
Label* LabelToFormat(TMPTextProxy& text) {
    return text.GetDynamicText();
}

/// Sets the label's text to a format string such as "{0} m", with the arguments in place of its placeholders.
template <class Target, class... Arguments>
void SetTMPTextFormat(Target& text, std::string_view format, Arguments... arguments) {
    if (Label* label = LabelToFormat(text)) label->SetTextFormat(format, arguments...);
}

/// Exports the functions that measure and change a text, for `RichText` or `TMPTextProxy`. Scripts call them by the
/// same names for both.
template <class Target>
void ExportFunctionsFor(ScriptTableExports& exports) {
    using Piece = std::string_view;
    using Value = FormatArgument;
    exports.Function<Overload<float(const Target&, Piece)>(&GetTextWidth)>("GetTextWidth");
    exports.Function<Overload<float(const Target&, Piece)>(&GetTextStringHeight)>("GetTextStringHeight");
    exports.Function<Overload<bool(const Target&)>(&GetNameOverLimitRes)>("GetNameOverLimitRes");
    exports.Function<Overload<Vector2(const Target&, std::optional<std::string>)>(&GetTMPPreSize)>("GetTMPPreSize");
    exports.Function<Overload<Vector2(const Target&)>(&GetTmpPreferredSize)>("GetTmpPreferredSize");
    exports.Function<Overload<int(const Target&, Piece)>(&GetTextLength)>("GetTextLength");
    exports.Function<&FastSetTextColor<Target>>("FastSetTextColor");
    exports.Function<&FastSetTextSize<Target>>("FastSetTextSize");
    // Scripts can pass one to five values for the placeholders in the format string. If there are three values, all
    // must be integers; of four values, the third one. This is intended.
    exports.Function<&SetTMPTextFormat<Target, Value>>("SetTMPTextFormat");
    exports.Function<&SetTMPTextFormat<Target, Value, Value>>("SetTMPTextFormat");
    exports.Function<&SetTMPTextFormat<Target, int, int, int>>("SetTMPTextFormat");
    exports.Function<&SetTMPTextFormat<Target, Value, Value, int, Value>>("SetTMPTextFormat");
    exports.Function<&SetTMPTextFormat<Target, Value, Value, Value, Value, Value>>("SetTMPTextFormat");
}

}  // namespace

SCRIPT_TABLE(Util) {
    exports.Function<Overload<float(const Text&, std::string_view)>(&GetTextWidth)>();
    exports.Function<&WidthAndLines>("GetTextWidth");
    exports.Function<Overload<float(const Text&, std::string_view)>(&GetTextStringHeight)>();
    exports.Function<Overload<bool(const Text&)>(&GetNameOverLimitRes)>();
    // The colour can be passed as three numbers or as a `Color`.
    exports.Function<&FastSetTextColor<Text>>("FastSetTextColor");
    exports.Function<[](Text* text, const Color& color) {
        if (text) text->SetColor(color);
    }>("FastSetTextColor");
    exports.Function<&InputFieldFilterReturn>();
    // These types support the same functions as `Text`, and a few more.
    ExportFunctionsFor<RichText>(exports);
    ExportFunctionsFor<TMPTextProxy>(exports);
}

}  // namespace Quillory
