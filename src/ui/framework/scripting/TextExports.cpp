#include "core/lua/binding/ScriptExport.h"
#include "engine/text/RichText.h"
#include "engine/text/Text.h"
#include "engine/ui/widgets/InputField.h"
#include "ui/framework/helpers/TextHelpers.h"
#include "ui/framework/texts/TMPTextProxy.h"

namespace Quillory {

namespace {

/// The plain width; with a third argument, that of the widest line and the number of lines.
std::tuple<float, int> WidthAndLines(const Text& text, std::string_view content, int) {
    int lines = 0;
    const float width = Util::GetTextWidth(text, content, lines);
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

Label* LabelToFormat(TMPTextProxy& text) {
    return text.GetDynamicText();
}

template <class Target, class... Arguments>
void SetTMPTextFormat(Target& text, std::string_view format, Arguments... arguments) {
    if (Label* label = LabelToFormat(text)) label->SetTextFormat(format, arguments...);
}

/// What a rich label and a proxy have alike.
template <class Target>
void ExportRichForms(ScriptTableExports& exports) {
    using Piece = std::string_view;
    exports.Function<Overload<float(const Target&, Piece)>(&Util::GetTextWidth)>("GetTextWidth");
    exports.Function<Overload<float(const Target&, Piece)>(&Util::GetTextStringHeight)>("GetTextStringHeight");
    exports.Function<Overload<bool(const Target&)>(&Util::GetNameOverLimitRes)>("GetNameOverLimitRes");
    exports.Function<Overload<Vector2(const Target&, std::optional<std::string>)>(&Util::GetTMPPreSize)>(
        "GetTMPPreSize");
    exports.Function<Overload<Vector2(const Target&)>(&Util::GetTmpPreferredSize)>("GetTmpPreferredSize");
    exports.Function<Overload<int(const Target&, Piece)>(&Util::GetTextLength)>("GetTextLength");
    exports.Function<&FastSetTextColor<Target>>("FastSetTextColor");
    exports.Function<&FastSetTextSize<Target>>("FastSetTextSize");
    exports.Function<&SetTMPTextFormat<Target, Piece>>("SetTMPTextFormat");
    exports.Function<&SetTMPTextFormat<Target, Piece, Piece>>("SetTMPTextFormat");
    exports.Function<&SetTMPTextFormat<Target, int, int, int>>("SetTMPTextFormat");
    exports.Function<&SetTMPTextFormat<Target, Piece, Piece, int, Piece>>("SetTMPTextFormat");
    exports.Function<&SetTMPTextFormat<Target, Piece, Piece, Piece, Piece, Piece>>("SetTMPTextFormat");
}

}  // namespace

SCRIPT_TABLE(Util) {
    exports.Function<Overload<float(const Text&, std::string_view)>(&Util::GetTextWidth)>();
    exports.Function<&WidthAndLines>("GetTextWidth");
    exports.Function<Overload<float(const Text&, std::string_view)>(&Util::GetTextStringHeight)>();
    exports.Function<Overload<bool(const Text&)>(&Util::GetNameOverLimitRes)>();
    exports.Function<&FastSetTextColor<Text>>("FastSetTextColor");
    exports.Function<[](Text* text, const Color& color) {
        if (text) text->SetColor(color);
    }>("FastSetTextColor");
    exports.Function<&Util::InputFieldFilterReturn>();
    ExportRichForms<RichText>(exports);
    ExportRichForms<TMPTextProxy>(exports);
}

}  // namespace Quillory
