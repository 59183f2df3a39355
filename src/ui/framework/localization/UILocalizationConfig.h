#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "protocol/messages/Forward.h"

namespace Quillory {

struct LanguaeInfo {
    std::string name;
    /// Name of the language in the language menu.
    std::string text;
    std::string font;
};

/// The game's texts, stored in tables with one column per language. One language is selected at a time.
class UILocalizationConfig {
public:
    /// Reads the list of languages and all tables. Logs an error for each file that is missing or malformed.
    void Init();
    /// Selects the language of the translations. If the language is unknown, `GetValue` returns every key untranslated.
    void SetLanguage(const std::string& language);
    static bool HasLanguage(const std::string& language);
    /// Returns the name of the language's table column; empty for an unknown language.
    static std::string ColumnOf(const std::string& language);

    /// Returns a loaded table such as "Common"; null if there is no such table.
    const PbProtocol::CommonLang* Get(const std::string& key) const;
    /// Returns the translation of a key from the given file. Returns the key if there is no translation. The result is
    /// only valid while the key and the tables exist.
    std::string_view GetValue(std::string_view key, std::string_view file) const;
    /// Languages in the order of the language menu.
    const std::vector<LanguaeInfo>& DicLanguage() const { return dicLanguage; }
    /// Names of the tables that contain the game's texts.
    const std::vector<std::string>& Files() const { return lstFiles; }
    /// Releases the list of languages and the translations, but not the tables.
    void Release();

private:
    using Texts = std::unordered_map<std::string_view, std::string_view>;

    /// Reads the names of the languages and of the text files.
    void LoadRegisterXml();
    /// Loads all tables, with their texts in all languages. A table that can't be loaded stays as it was.
    void LoadTableInfos();
    /// Returns the texts of one table in one language.
    Texts GetLangData(const std::string& file, const std::string& language) const;

    std::vector<LanguaeInfo> dicLanguage;
    std::vector<std::string> lstFiles;
    /// The loaded tables by name.
    std::map<std::string, std::shared_ptr<const PbProtocol::CommonLang>> _data;
    /// The translations into the selected language, by file and key. They refer to strings in the tables.
    std::map<std::string, Texts, std::less<>> dicContent;
};

}  // namespace Quillory
