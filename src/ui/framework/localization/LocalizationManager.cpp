#include "ui/framework/localization/LocalizationManager.h"

#include "core/lua/binding/ScriptExport.h"
#include "core/managers/GlobalConst.h"
#include "core/strings/StringFunctions.h"
#include "engine/application/Application.h"
#include "engine/base/Runtime.h"
#include "engine/files/Preferences.h"

namespace Quillory {

namespace {

/// Returns the game's name for the language that the device is set to. If the game isn't translated into this language,
/// returns "English".
const char* LanguageOfDevice() {
    switch (Application::Current().language) {
        // The game's "Chinese" is simplified Chinese. Also use it if the device doesn't specify the script.
        case SystemLanguage::ChineseSimplified:
        case SystemLanguage::Chinese: return "Chinese";
        case SystemLanguage::ChineseTraditional: return "TraditionalChinese";
        case SystemLanguage::Vietnamese: return "Vietnamese";
        case SystemLanguage::Korean: return "Korean";
        default: return "English";
    }
}

}  // namespace

std::string LocalizationManager::GetCurLanguage() {
    if (Preferences::HasKey(Pref_Localization_Language)) {
        const std::string saved = Preferences::GetString(Pref_Localization_Language);
        return UILocalizationConfig::HasLanguage(saved) ? saved : Runtime::State<GlobalConst>().Language;
    }
    const std::string language = LanguageOfDevice();
    Preferences::SetString(Pref_Localization_Language, language);
    return language;
}

bool LocalizationManager::Init() {
    config.Init();
    SwitchLanguage(GetCurLanguage());
    return true;
}

std::string LocalizationManager::Get(const std::string& key, const std::string& file) const {
    return ReplaceAll(config.GetValue(key, file), "\\n", "\n");
}

void LocalizationManager::SwitchLanguage(const std::string& language) {
    config.SetLanguage(language);
    currentLanguage = language;
}

int32_t LocalizationManager::GetLanguageIndex() const {
    if (currentLanguage == "Chinese") return 0;
    return currentLanguage == "TraditionalChinese" ? 1 : 2;
}

SCRIPT_CLASS(LocalizationManager) {
    exports.Function<&LocalizationManager::Get>();
    exports.Function<&LocalizationManager::GetLanguageIndex>();
    exports.Function<&LocalizationManager::SwitchLanguage>();
    exports.Function<&LocalizationManager::GetOptions>();
    exports.Property<&LocalizationManager::CurrentLanguage>("currentLanguage");
}

SCRIPT_CLASS(LanguaeInfo) {
    exports.Property<&LanguaeInfo::name>();
    exports.Property<&LanguaeInfo::text>();
}

}  // namespace Quillory
