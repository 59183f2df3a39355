#pragma once

#include "engine/text/TextGenerator.h"

namespace Quillory {

class InputField;
class RichText;
class SceneObject;
class TMPTextProxy;
class Text;

// Measuring and setting texts. A proxy that has no label measures 0.

/// The width of a text as the sum of its advances; tags and line breaks count as characters.
float GetTextWidth(const Text& text, std::string_view msg);
/// The width of the widest line without its tags; `lines` gets the number of lines that are not empty.
float GetTextWidth(const Text& text, std::string_view content, int& lines);
float GetTextWidthOneLine(const Text& text, std::string_view content);
float GetTextWidth(const RichText& text, std::string_view msg);
float GetTextWidth(const TMPTextProxy& text, std::string_view msg);

/// The height of a text in lines.
float GetTextStringHeight(const Text& text, std::string_view msg);
float GetTextStringHeight(const RichText& text, std::string_view msg);
float GetTextStringHeight(const TMPTextProxy& text, std::string_view msg);

/// Tells whether a plain text FITS, but whether a text of the other two kinds overflows.
bool GetNameOverLimitRes(const Text& text);
bool GetNameOverLimitRes(const RichText& text);
bool GetNameOverLimitRes(const TMPTextProxy& text);

float GetPreferredWidth(const Text& label);
float GetPreferredHeight(const Text& label, float width);
std::vector<TextGenerator::CharacterInfo> GetUICharInfos(const Text& label);

/// The size of a text without wrapping; without `msg`, that of the label's own text.
Vector2 GetTMPPreSize(const RichText& text, std::optional<std::string> msg = {});
Vector2 GetTMPPreSize(const TMPTextProxy& text, std::optional<std::string> msg = {});
/// An estimate of the size that the label's text has when it is wrapped.
Vector2 GetTmpPreferredSize(const RichText& text);
Vector2 GetTmpPreferredSize(const TMPTextProxy& text);
/// The width of the first line, rounded up.
int GetTextLength(const RichText& text, std::string_view msg);
int GetTextLength(const TMPTextProxy& text, std::string_view msg);

/// Sets the plain text on the object, or on its descendant of that path.
void SetTextValue(SceneObject* object, std::string_view path, std::string_view text);
void SetTextColor(SceneObject* object, std::string_view path, const Color& color);
void SetTextColor(SceneObject* object, std::string_view path, float r, float g, float b);

/// Makes a space of each line break in the field.
void InputFieldFilterReturn(InputField* field);
/// Takes the text out of the field, which is empty then.
std::string GetAdvancedInputText(InputField& field);
/// The names and the shown texts of the languages.
std::vector<std::string> GetLocalizationKeys();
std::vector<std::string> GetLocalizationValues();

}  // namespace Quillory
