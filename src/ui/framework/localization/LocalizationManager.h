#pragma once

#include "core/managers/IManager.h"
#include "engine/base/Life.h"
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
    /// Releases the texts. Afterwards, `Get` returns the key instead of a text.
    void Terminate() override { config.Release(); }

    /// Returns the text for a key in a file such as "Common", or the key itself if there is no such text.
    std::string Get(const std::string& key, const std::string& file) const;
    /// Changes the language of all texts requested later. The choice isn't saved.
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
