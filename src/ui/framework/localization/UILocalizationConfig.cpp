/*
 * Loads the game's text tables and answers lookups of a key in the selected language. `Init` reads
 * the list of languages and files, then decodes the tables; `SetLanguage` then builds one map per
 * listed file, and `GetValue` searches only those maps. `Init` discards the maps, so `SetLanguage`
 * has to follow it before there are translations again. The maps hold views into the decoded
 * tables instead of copies, so they must be cleared before a table is replaced.
 */
#include "ui/framework/localization/UILocalizationConfig.h"

#include <pugixml.hpp>

#include "core/profiling/ProfilerFactory.h"
#include "core/util/FileFunctions.h"
#include "engine/base/Debug.h"
#include "protocol/codec/Codec.h"
#include "protocol/messages/TablesAToF.h"
#include "ui/framework/XmlAsset.h"

namespace Quillory {

using PbProtocol::CommonLang;
using PbProtocol::CommonLangData;

namespace {

constexpr char kLanguageList[] = "Profile/LanguageConfig";

/// Names of the text tables, which all have the same columns. "Weapon" is stored as "Profile/WeaponLang".
constexpr const char* kTables[] = {"Weapon",   "Common", "Actor", "Ingame", "ErrorCode",
                                   "UnionLog", "Item",   "Mail",  "Task"};

struct LanguageColumn {
    std::string_view language;
    const char* name;
    std::string CommonLangData::*texts;
};

// The names cross over: "Chinese" reads the column `Chinese_Simple`, while the column `Chinese`
// belongs to "TraditionalChinese".
constexpr LanguageColumn kColumns[] = {{"Chinese", "Chinese_Simple", &CommonLangData::Chinese_Simple},
                                       {"TraditionalChinese", "Chinese", &CommonLangData::Chinese},
                                       {"English", "English", &CommonLangData::English},
                                       {"Vietnamese", "VI", &CommonLangData::VI},
                                       {"Korean", "KR", &CommonLangData::KR}};

/// Returns the table column that contains the texts of a language. Null for an unknown language.
const LanguageColumn* FindColumn(std::string_view language) {
    const auto found = std::ranges::find(kColumns, language, &LanguageColumn::language);
    return found == std::end(kColumns) ? nullptr : found;
}

/// Returns the listed languages. If a language is listed twice, the first entry is used.
std::vector<LanguaeInfo> ReadLanguages(const pugi::xml_node& list) {
    std::vector<LanguaeInfo> languages;
    for (const pugi::xml_node node : list.children()) {
        // pugixml returns an empty string for a missing attribute, so an entry without a font is
        // still listed.
        const LanguaeInfo info{.name = node.attribute("name").value(),
                               .text = node.attribute("text").value(),
                               .font = node.attribute("font").value()};
        const bool isListed = std::ranges::find(languages, info.name, &LanguaeInfo::name) != languages.end();
        if (!isListed) languages.push_back(info);
    }
    return languages;
}

/// Adds the listed text files to `files`, which can contain some of them already.
void AddFiles(const pugi::xml_node& list, std::vector<std::string>& files) {
    // If the list has no such element, the node is null and has no children, so `files` stays
    // unchanged.
    for (const pugi::xml_node node : list.children()) {
        const std::string name = node.attribute("name").value();
        const bool exists = std::ranges::find(kTables, name) != std::end(kTables);
        const bool isListed = std::ranges::find(files, name) != files.end();
        if (!exists) {
            Debug::LogError("{0}: there is no text table \"{1}\"", kLanguageList, name);
        } else if (!isListed) {
            // Skipping listed names also keeps a repeated `Init` from adding them twice. For
            // example, "Common", "Item", "Common" adds two names.
            files.push_back(name);
        }
    }
}

}  // namespace

bool UILocalizationConfig::HasLanguage(const std::string& language) {
    return FindColumn(language) != nullptr;
}

std::string UILocalizationConfig::ColumnOf(const std::string& language) {
    const LanguageColumn* column = FindColumn(language);
    return column ? column->name : "";
}

void UILocalizationConfig::Init() {
    try {
        LoadRegisterXml();
    } catch (const Error& error) {
        Debug::LogError("The game has no languages: {0}", error.what());
    }
    // Runs even if the list failed to load, so `Get` can still return tables. `GetValue` only
    // translates from files in `lstFiles`.
    LoadTableInfos();
}

void UILocalizationConfig::LoadRegisterXml() {
    const pugi::xml_document document = ReadXmlAsset(kLanguageList);

    // The list of languages is replaced. The list of files is only extended: files from an earlier call stay in it.
    dicLanguage.clear();
    const pugi::xml_node languages = document.document_element().child("Languages");
    // An empty `<Languages/>` is accepted. If the element is missing, the exception leaves
    // `dicLanguage` empty and skips `AddFiles`.
    if (!languages) throw Error(std::string(kLanguageList) + " lists none");
    dicLanguage = ReadLanguages(languages);
    AddFiles(document.document_element().child("Files"), lstFiles);
}

void UILocalizationConfig::LoadTableInfos() {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Init.LoadLangTableInfos");
    // The translations refer to the tables that are about to be replaced. `SetLanguage` reads them again.
    dicContent.clear();
    for (const char* key : kTables) {
        const std::string path = std::string("Profile/") + key + "Lang";
        try {
            const auto table = std::make_shared<CommonLang>();
            Decode(ProfileLoadBytes(path), *table);
            // Stored only after decoding has succeeded, so a failure keeps the table from an
            // earlier call.
            _data[key] = table;
        } catch (const Error& error) {
            Debug::LogError("Language table {0} did not load: {1}", path, error.what());
        }
    }
}

void UILocalizationConfig::SetLanguage(const std::string& language) {
    dicContent.clear();
    // A file whose table isn't loaded gets an empty map, so its keys come back untranslated.
    for (const std::string& file : lstFiles) dicContent[file] = GetLangData(file, language);
}

UILocalizationConfig::Texts UILocalizationConfig::GetLangData(const std::string& file,
                                                              const std::string& language) const {
    const CommonLang* table = Get(file);
    const LanguageColumn* column = FindColumn(language);
    Texts texts;
    if (!table || !column) return texts;
    texts.reserve(table->infos.size());
    // `emplace` keeps the first row of a repeated key: "Sure" with "Yes" and later "Sure" with "a
    // later one" gives "Yes". `row` must stay a reference, because views into a copy would dangle.
    for (const CommonLangData& row : table->infos) texts.emplace(row.key, row.*column->texts);
    return texts;
}

// The table still belongs to `_data`, so don't keep the pointer across another `Init`, which can
// replace it.
const CommonLang* UILocalizationConfig::Get(const std::string& key) const {
    const auto table = _data.find(key);
    return table == _data.end() ? nullptr : table->second.get();
}

std::string_view UILocalizationConfig::GetValue(std::string_view key, std::string_view file) const {
    const auto texts = dicContent.find(file);
    if (texts == dicContent.end()) return key;
    const auto text = texts->second.find(key);
    // A blank translation counts as found and is returned empty; only a missing row returns the
    // key.
    return text == texts->second.end() ? key : text->second;
}

// `lstFiles` and `_data` stay, so `SetLanguage` can rebuild the translations without `Init`, but
// `dicLanguage` stays empty until the next `Init`.
void UILocalizationConfig::Release() {
    dicContent.clear();
    dicLanguage.clear();
}

}  // namespace Quillory
