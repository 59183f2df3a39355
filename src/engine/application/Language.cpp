#include "engine/application/Language.h"

namespace Quillory {

namespace {

struct LanguageName {
    const char* name;
    std::string_view code;
};

/// In the order of `SystemLanguage`. The code is the start of a locale, such as "de" in "de_AT". It is empty if
/// `LanguageOfLocale` doesn't find the language by its code.
// clang-format off
constexpr LanguageName kLanguages[] = {
    {"Afrikaans", "af"},     {"Arabic", "ar"},     {"Basque", "eu"},        {"Belarusian", "be"},
    {"Bulgarian", "bg"},     {"Catalan", "ca"},    {"Chinese", "zh"},       {"Czech", "cs"},
    {"Danish", "da"},        {"Dutch", "nl"},      {"English", "en"},       {"Estonian", "et"},
    {"Faroese", "fo"},       {"Finnish", "fi"},    {"French", "fr"},        {"German", "de"},
    {"Greek", "el"},         {"Hebrew", "he"},     {"Hungarian", "hu"},     {"Icelandic", "is"},
    {"Indonesian", "id"},    {"Italian", "it"},    {"Japanese", "ja"},      {"Korean", "ko"},
    {"Latvian", "lv"},       {"Lithuanian", "lt"}, {"Norwegian", "nb"},     {"Polish", "pl"},
    {"Portuguese", "pt"},    {"Romanian", "ro"},   {"Russian", "ru"},       {"SerboCroatian", "sr"},
    {"Slovak", "sk"},        {"Slovenian", "sl"},  {"Spanish", "es"},       {"Swedish", "sv"},
    {"Thai", "th"},          {"Turkish", "tr"},    {"Ukrainian", "uk"},     {"Vietnamese", "vi"},
    {"ChineseSimplified", ""}, {"ChineseTraditional", ""}, {"Unknown", ""},
};
// clang-format on
static_assert(std::size(kLanguages) == static_cast<size_t>(SystemLanguage::Unknown) + 1);

/// Returns the kind of Chinese for a locale that starts with "zh".
SystemLanguage ChineseOf(std::string_view locale) {
    // Regions that write traditional characters, and the name of the script itself.
    for (const char* mark : {"TW", "HK", "MO", "Hant"}) {
        if (locale.find(mark) != locale.npos) return SystemLanguage::ChineseTraditional;
    }
    return locale == "zh" ? SystemLanguage::Chinese : SystemLanguage::ChineseSimplified;
}

}  // namespace

const char* Name(SystemLanguage language) {
    return kLanguages[static_cast<size_t>(language)].name;
}

SystemLanguage LanguageOfLocale(std::string_view locale) {
    const std::string_view code = locale.substr(0, locale.find_first_of("_-.@"));
    if (code == "zh") return ChineseOf(locale);
    // `kLanguages` only contains one code for each language. These two have more.
    if (code == "no" || code == "nn") return SystemLanguage::Norwegian;
    if (code == "hr" || code == "bs") return SystemLanguage::SerboCroatian;
    if (code.empty()) return SystemLanguage::Unknown;

    for (size_t language = 0; language < std::size(kLanguages); ++language) {
        if (kLanguages[language].code == code) return static_cast<SystemLanguage>(language);
    }
    return SystemLanguage::Unknown;
}

}  // namespace Quillory
