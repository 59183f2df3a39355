#pragma once

#include "core/managers/IManager.h"
#include "engine/base/Life.h"
#include "ui/framework/localization/UILocalizationConfig.h"

namespace Quillory {

/// The texts of the game in the player's language.
class LocalizationManager final : public IManager, public Tracked {
public:
    /// The key under which the language is saved.
    static constexpr const char* Pref_Localization_Language = "Pref_Localization_Language";

    /// The saved language, else that of the device, which is then saved. A saved one that the game lacks counts as
    /// English.
    static std::string GetCurLanguage();

    bool Init() override;
    /// Forgets the texts: from here on every text is its key.
    void Terminate() override { config.Release(); }

    /// The text of a key in a file such as "Common"; the key itself when there is none.
    std::string Get(const std::string& key, const std::string& file) const;
    /// Changes the language of the texts that are asked for from now on; the choice is not saved.
    void SwitchLanguage(const std::string& language);
    /// The languages in the order of the language menu.
    const std::vector<LanguaeInfo>& GetOptions() const { return config.DicLanguage(); }
    const std::string& CurrentLanguage() const { return currentLanguage; }
    /// Which of the texts in a notice of the server is for the player, from 0.
    int32_t GetLanguageIndex() const;

private:
    UILocalizationConfig config;
    std::string currentLanguage;
};

}  // namespace Quillory
