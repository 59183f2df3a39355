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
    /// The name of the language as the language menu shows it.
    std::string text;
    std::string font;
};

/// The texts of the game: some tables with a column a language, of which one language is in use.
class UILocalizationConfig {
public:
    /// Reads the list of languages and all tables. What is missing or broken is an error line and has no texts.
    void Init();
    /// Chooses the language of the texts. An unknown one has no texts.
    void SetLanguage(const std::string& language);
    static bool HasLanguage(const std::string& language);
    /// The name of its column in the tables; empty for an unknown one.
    static std::string ColumnOf(const std::string& language);

    /// A loaded table, such as "Common".
    const PbProtocol::CommonLang* Get(const std::string& key) const;
    /// A text; the key itself when the file has no such text. Lasts as long as the key and the tables.
    std::string_view GetValue(std::string_view key, std::string_view file) const;
    /// The languages in the order of the language menu.
    const std::vector<LanguaeInfo>& DicLanguage() const { return dicLanguage; }
    /// The names of the tables whose texts the game uses.
    const std::vector<std::string>& Files() const { return lstFiles; }
    /// Forgets the languages and their texts, but not the tables.
    void Release();

private:
    using Texts = std::unordered_map<std::string_view, std::string_view>;

    void LoadRegisterXml();
    void LoadTableInfos();
    Texts GetLangData(const std::string& file, const std::string& language) const;

    std::vector<LanguaeInfo> dicLanguage;
    std::vector<std::string> lstFiles;
    std::map<std::string, std::shared_ptr<const PbProtocol::CommonLang>> _data;
    /// The texts of the chosen language, by file and key. They lie in the tables.
    std::map<std::string, Texts, std::less<>> dicContent;
};

}  // namespace Quillory
