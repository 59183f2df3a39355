#pragma once

#include "core/managers/IManager.h"
#include "engine/base/Life.h"
#include "ui/framework/localization/UILocalizationConfig.h"

namespace Quillory {

/// The texts of the game in the player's language.
class LocalizationManager final : public IManager, public Tracked {
public:
    /// Key of the saved language.
    static constexpr const char* Pref_Localization_Language = "Pref_Localization_Language";

    /// The saved language, else that of the device, which is then saved. A saved one that the game lacks counts as
    /// English.
    static std::string GetCurLanguage();

    bool Init() override;
    /// From here on every text is its key.
    void Terminate() override { config.Release(); }

    /// The text of a key in a file such as "Common"; the key itself when there is none.
    std::string Get(const std::string& key, const std::string& file) const;
    /// For the texts that are asked for from now on; the choice is not saved.
    void SwitchLanguage(const std::string& language);
    /// In the order of the language menu.
    const std::vector<LanguaeInfo>& GetOptions() const { return config.DicLanguage(); }
    const std::string& CurrentLanguage() const { return currentLanguage; }
    /// Of the texts in a notice of the server.
    int32_t GetLanguageIndex() const;

private:
    UILocalizationConfig config;
    std::string currentLanguage;
};

}  // namespace Quillory
