#pragma once

#include "engine/text/TextGenerator.h"

namespace Quillory {

class InputField;
class RichText;
class SceneObject;
class TMPTextProxy;
class Text;

// Functions that measure and set the text of labels. If a `TMPTextProxy` has no label, all measurements are 0.

/// Returns the width of `msg` in the label's font, as the sum of all character widths. Tags and line breaks are
/// measured like visible characters.
float GetTextWidth(const Text& text, std::string_view msg);
/// Returns the width of the widest line, ignoring tags, and sets `lines` to the number of non-empty lines.
float GetTextWidth(const Text& text, std::string_view content, int& lines);
/// Returns the width of a text without line breaks, ignoring tags such as `<b>`.
float GetTextWidthOneLine(const Text& text, std::string_view content);
float GetTextWidth(const RichText& text, std::string_view msg);
float GetTextWidth(const TMPTextProxy& text, std::string_view msg);

/// Returns approximately how many lines `msg` needs in the label.
float GetTextStringHeight(const Text& text, std::string_view msg);
float GetTextStringHeight(const RichText& text, std::string_view msg);
float GetTextStringHeight(const TMPTextProxy& text, std::string_view msg);

/// Beware: for a `Text`, returns whether the text FITS its width. For the other two types, returns whether it is too
/// wide.
bool GetNameOverLimitRes(const Text& text);
bool GetNameOverLimitRes(const RichText& text);
bool GetNameOverLimitRes(const TMPTextProxy& text);

float GetPreferredWidth(const Text& label);
float GetPreferredHeight(const Text& label, float width);
std::vector<TextGenerator::CharacterInfo> GetUICharInfos(const Text& label);

/// Returns the size of unwrapped text. Measures the label's own text if `msg` isn't given.
Vector2 GetTMPPreSize(const RichText& text, std::optional<std::string> msg = {});
Vector2 GetTMPPreSize(const TMPTextProxy& text, std::optional<std::string> msg = {});
/// Returns the approximate size of the label's text after wrapping.
Vector2 GetTmpPreferredSize(const RichText& text);
Vector2 GetTmpPreferredSize(const TMPTextProxy& text);
/// Returns the width of the first line, rounded up.
int GetTextLength(const RichText& text, std::string_view msg);
int GetTextLength(const TMPTextProxy& text, std::string_view msg);

/// Sets the text of the `Text` component on the object or, if `path` isn't empty, on its descendant at that path.
void SetTextValue(SceneObject* object, std::string_view path, std::string_view text);
void SetTextColor(SceneObject* object, std::string_view path, const Color& color);
void SetTextColor(SceneObject* object, std::string_view path, float r, float g, float b);

/// Replaces each line break in the field with a space.
void InputFieldFilterReturn(InputField* field);
/// Returns the field's text, and clears the field.
std::string GetAdvancedInputText(InputField& field);
/// Returns the internal names of the languages.
std::vector<std::string> GetLocalizationKeys();
/// Returns the names of the languages, as shown in the language menu.
std::vector<std::string> GetLocalizationValues();

}  // namespace Quillory
