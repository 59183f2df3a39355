#pragma once

#include "core/managers/IManager.h"
#include "engine/base/LifeHandle.h"
#include "ui/framework/localization/UILocalizationConfig.h"

namespace Quillory {

/// Provides the game's texts in the player's language.
class LocalizationManager final : public IManager, public Tracked {
public:
    /// Preference that stores the language.
    static constexpr const char* Pref_Localization_Language = "Pref_Localization_Language";

    /// Returns the saved language, or English if the saved language isn't supported. If none has been saved, saves and
    /// returns the device's language.
    static std::string GetCurLanguage();

    bool Init() override;
    /// Releases the translations. After this call, `Get` returns every key untranslated.
    void Terminate() override { config.Release(); }

    /// Returns the translation of a key from a file such as "Common". Returns the key if there is no translation.
    std::string Get(const std::string& key, const std::string& file) const;
    /// Changes the language of the translations. The choice isn't saved.
    void SwitchLanguage(const std::string& language);
    /// Languages in the order of the language menu.
    const std::vector<LanguaeInfo>& GetOptions() const { return config.DicLanguage(); }
    const std::string& CurrentLanguage() const { return currentLanguage; }
    /// Returns the index of the player's language in server notices, which contain one text per language.
    int32_t GetLanguageIndex() const;

private:
    UILocalizationConfig config;
    std::string currentLanguage;
};

}  // namespace Quillory
