#include "app/TextCheck.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/widgets/Dropdown.h"
#include "protocol/messages/TablesAToF.h"
#include "ui/framework/localization/UILocalize.h"

namespace Quillory {

TextCheck::TextCheck() {
    mTexts.Init();
}

std::vector<std::string> TextCheck::MissingTexts() {
    // Languages in which a text is missing, by table and row.
    std::map<std::pair<std::string, size_t>, std::string> missingLanguages;
    for (const LanguaeInfo& language : mTexts.DicLanguage()) {
        mTexts.SetLanguage(language.name);
        for (const std::string& file : mTexts.Files()) {
            const auto* table = mTexts.Get(file);
            for (size_t row = 0; table && row < table->infos.size(); ++row) {
                if (mTexts.GetValue(table->infos[row].key, file).empty())
                    missingLanguages[{file, row}] += " " + UILocalizationConfig::ColumnOf(language.name);
            }
        }
    }
    std::vector<std::string> lines;
    for (const auto& [location, languages] : missingLanguages) {
        const PbProtocol::CommonLangData& row = mTexts.Get(location.first)->infos[location.second];
        lines.push_back(
            Format("Profile/{0}Lang: row {1}, {2}: no text in{3}", location.first, row.tblId, row.key, languages));
    }
    return lines;
}

std::vector<std::string> TextCheck::UnknownKeys(const SceneObject& root, const std::string& file) const {
    std::vector<std::string> lines;
    for (const UILocalize* label : root.GetComponentsInChildren<UILocalize>(true)) {
        if (label->Key.empty()) continue;
        const auto* menu = label->GetComponent<Dropdown>();
        for (const std::string& key : menu ? menu->Options() : std::vector{label->Key}) {
            const auto* table = mTexts.Get(label->File);
            if (table && std::ranges::find(table->infos, key, &PbProtocol::CommonLangData::key) != table->infos.end())
                continue;
            lines.push_back(Format("{0}: no text {1} in Profile/{2}Lang", file, key, label->File));
        }
    }
    return lines;
}

}  // namespace Quillory
