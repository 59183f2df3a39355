#include "ui/framework/LocalizationManager.h"

#include "core/managers/GlobalConst.h"
#include "engine/application/Application.h"
#include "engine/base/Runtime.h"
#include "engine/files/Preferences.h"

namespace Quillory {

namespace {

const char* LanguageOfDevice() {
    switch (Application::Current().language) {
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
        return Preferences::GetString(Pref_Localization_Language, Runtime::State<GlobalConst>().Language);
    }
    const std::string language = LanguageOfDevice();
    Preferences::SetString(Pref_Localization_Language, language);
    return language;
}

}  // namespace Quillory
