#include "ui/framework/helpers/TextHelpers.h"

#include "core/managers/Manager.h"
#include "core/strings/StringFunctions.h"
#include "engine/text/RichText.h"
#include "engine/text/Text.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/widgets/InputField.h"
#include "ui/framework/localization/LocalizationManager.h"
#include "ui/framework/texts/TMPTextProxy.h"

namespace Quillory {

namespace {

float BoxWidth(const Label& label) {
    return label.Rectangle().SizeDelta().x;
}

float BoxWidth(const TMPTextProxy& proxy) {
    const RectTransform* rect = proxy.rectTransform();
    return rect ? rect->SizeDelta().x : 0;
}

template <class Target>
float LinesForWidth(const Target& text, float width) {
    return std::ceil(width / BoxWidth(text));
}

template <class Target>
Vector2 WrappedSize(const Target& text) {
    const Vector2 size = GetTMPPreSize(text);
    return {size.x, size.y * LinesForWidth(text, size.x)};
}

Text* PlainTextAt(SceneObject* object, std::string_view path) {
    if (!object) return nullptr;
    const Transform* transform = path.empty() ? &object->GetTransform() : object->GetTransform().Find(path);
    return transform ? transform->Object().GetComponent<Text>() : nullptr;
}

std::vector<std::string> CollectFromLanguages(std::string LanguaeInfo::*member) {
    std::vector<std::string> values;
    for (const auto& option : need(Manager::Get<LocalizationManager>(), "localization").GetOptions()) {
        values.push_back(option.*member);
    }
    return values;
}

}  // namespace

float GetTextWidth(const Text& text, std::string_view msg) {
    return static_cast<float>(text.GetFont().Width(msg, ToInt(text.FontSize())));
}

float GetTextWidth(const Text& text, std::string_view content, int& lines) {
    float widest = 0;
    lines = 0;
    for (const std::string_view line : SplitFields(content, '\n')) {
        if (!line.empty()) ++lines;
        widest = std::max(widest, GetTextWidthOneLine(text, line));
    }
    return widest;
}

float GetTextWidthOneLine(const Text& text, std::string_view content) {
    // Add up the widths of the pieces between the tags.
    float width = 0;
    while (true) {
        const size_t open = content.find('<');
        const size_t close = content.find('>', open);
        const bool hasTag = close != content.npos;
        if (!hasTag) break;
        width += GetTextWidth(text, content.substr(0, open));
        content.remove_prefix(close + 1);
    }
    return width + GetTextWidth(text, content);
}

float GetTextWidth(const RichText& text, std::string_view msg) {
    return text.PreferredSize(msg).x;
}

float GetTextWidth(const TMPTextProxy& text, std::string_view msg) {
    return text.GetDynamicText() ? GetTextWidth(*text.GetDynamicText(), msg) : 0;
}

float GetTextStringHeight(const Text& text, std::string_view msg) {
    return LinesForWidth(text, GetTextWidth(text, msg));
}

float GetTextStringHeight(const RichText& text, std::string_view msg) {
    return LinesForWidth(text, GetTextWidth(text, msg));
}

float GetTextStringHeight(const TMPTextProxy& text, std::string_view msg) {
    return text.GetDynamicText() ? LinesForWidth(text, GetTextWidth(text, msg)) : 0;
}

bool GetNameOverLimitRes(const Text& text) {
    return BoxWidth(text) > GetTextWidth(text, text.GetText());
}

bool GetNameOverLimitRes(const RichText& text) {
    return GetTMPPreSize(text).x > BoxWidth(text);
}

bool GetNameOverLimitRes(const TMPTextProxy& text) {
    return GetTMPPreSize(text).x > BoxWidth(text);
}

float GetPreferredWidth(const Text& label) {
    return label.PreferredSize().x;
}

float GetPreferredHeight(const Text& label, float width) {
    return label.PreferredSize(label.GetText(), width).y;
}

std::vector<TextGenerator::CharacterInfo> GetUICharInfos(const Text& label) {
    const auto characters = label.Generator().Characters();
    return {characters.begin(), characters.end()};
}

Vector2 GetTMPPreSize(const RichText& text, std::optional<std::string> msg) {
    return text.PreferredSize(msg ? *msg : text.GetText());
}

Vector2 GetTMPPreSize(const TMPTextProxy& text, std::optional<std::string> msg) {
    return text.GetDynamicText() ? text.GetDynamicText()->PreferredSize(msg ? *msg : text.text()) : Vector2();
}

Vector2 GetTmpPreferredSize(const RichText& text) {
    return WrappedSize(text);
}

Vector2 GetTmpPreferredSize(const TMPTextProxy& text) {
    return text.GetDynamicText() ? WrappedSize(text) : Vector2();
}

int GetTextLength(const RichText& text, std::string_view msg) {
    const auto lines = text.LayoutOf(msg).Lines();
    return lines.empty() ? 0 : ToInt(std::ceil(lines.front().width));
}

int GetTextLength(const TMPTextProxy& text, std::string_view msg) {
    return text.GetDynamicText() ? GetTextLength(*text.GetDynamicText(), msg) : 0;
}

void SetTextValue(SceneObject* object, std::string_view path, std::string_view text) {
    if (Text* label = PlainTextAt(object, path)) label->SetText(text);
}

void SetTextColor(SceneObject* object, std::string_view path, const Color& color) {
    if (Text* label = PlainTextAt(object, path)) label->SetColor(color);
}

void SetTextColor(SceneObject* object, std::string_view path, float r, float g, float b) {
    SetTextColor(object, path, {r, g, b, 1});
}

void InputFieldFilterReturn(InputField* field) {
    if (!field) return;
    std::string text = field->GetText();
    for (const char* lineBreak : {"\r\n", "\n\r", "\n", "\r"}) text = ReplaceAll(text, lineBreak, " ");
    field->SetText(text);
}

std::string GetAdvancedInputText(InputField& field) {
    std::string text = field.GetText();
    field.SetText("");
    return text;
}

std::vector<std::string> GetLocalizationKeys() {
    return CollectFromLanguages(&LanguaeInfo::name);
}

std::vector<std::string> GetLocalizationValues() {
    return CollectFromLanguages(&LanguaeInfo::text);
}

}  // namespace Quillory
