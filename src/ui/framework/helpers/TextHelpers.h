#pragma once

#include "engine/text/TextGenerator.h"

namespace Quillory {

class InputField;
class RichText;
class SceneObject;
class TMPTextProxy;
class Text;

/// Measuring and setting texts. A proxy that has no label measures 0.
namespace Util {

/// The sum of the advances; tags and line breaks count as characters.
float GetTextWidth(const Text& text, std::string_view msg);
/// The widest line without its tags; `lines` are those that are not empty.
float GetTextWidth(const Text& text, std::string_view content, int& lines);
float GetTextWidthOneLine(const Text& text, std::string_view content);
float GetTextWidth(const RichText& text, std::string_view msg);
float GetTextWidth(const TMPTextProxy& text, std::string_view msg);

/// In lines.
float GetTextStringHeight(const Text& text, std::string_view msg);
float GetTextStringHeight(const RichText& text, std::string_view msg);
float GetTextStringHeight(const TMPTextProxy& text, std::string_view msg);

/// True when a plain text FITS, but when the other two kinds overflow.
bool GetNameOverLimitRes(const Text& text);
bool GetNameOverLimitRes(const RichText& text);
bool GetNameOverLimitRes(const TMPTextProxy& text);

float GetPreferredWidth(const Text& label);
float GetPreferredHeight(const Text& label, float width);
std::vector<TextGenerator::CharacterInfo> GetUICharInfos(const Text& label);

/// Without wrapping; without `msg`, of its own text.
Vector2 GetTMPPreSize(const RichText& text, std::optional<std::string> msg = {});
Vector2 GetTMPPreSize(const TMPTextProxy& text, std::optional<std::string> msg = {});
/// An estimate of the wrapped size.
Vector2 GetTmpPreferredSize(const RichText& text);
Vector2 GetTmpPreferredSize(const TMPTextProxy& text);
/// Of the first line, rounded up.
int GetTextLength(const RichText& text, std::string_view msg);
int GetTextLength(const TMPTextProxy& text, std::string_view msg);

/// The plain text on the object, or on its descendant of that path.
void SetTextValue(SceneObject* object, std::string_view path, std::string_view text);
void SetTextColor(SceneObject* object, std::string_view path, const Color& color);
void SetTextColor(SceneObject* object, std::string_view path, float r, float g, float b);

/// Each line break becomes a space.
void InputFieldFilterReturn(InputField* field);
/// Empties the field.
std::string GetAdvancedInputText(InputField& field);
/// The names and the shown texts of the languages.
std::vector<std::string> GetLocalizationKeys();
std::vector<std::string> GetLocalizationValues();

}  // namespace Util

}  // namespace Quillory
