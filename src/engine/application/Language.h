#pragma once

#include <string_view>

namespace Quillory {

/// The languages that a device can be set to.
enum class SystemLanguage {
    // clang-format off
    Afrikaans, Arabic, Basque, Belarusian, Bulgarian, Catalan, Chinese, Czech, Danish, Dutch, English, Estonian,
    Faroese, Finnish, French, German, Greek, Hebrew, Hungarian, Icelandic, Indonesian, Italian, Japanese, Korean,
    Latvian, Lithuanian, Norwegian, Polish, Portuguese, Romanian, Russian, SerboCroatian, Slovak, Slovenian, Spanish,
    Swedish, Thai, Turkish, Ukrainian, Vietnamese, ChineseSimplified, ChineseTraditional, Unknown
    // clang-format on
};

const char* Name(SystemLanguage language);

/// Converts a locale such as "zh_TW.UTF-8" or "zh-Hant" to a language.
SystemLanguage LanguageOfLocale(std::string_view locale);

}  // namespace Quillory
