#pragma once

#include <string>

namespace Quillory {

/// The texts of the game in the player's language.
class LocalizationManager {
public:
    /// Key of the saved language.
    static constexpr const char* Pref_Localization_Language = "Pref_Localization_Language";

    /// The saved language, else that of the device, which is then saved.
    static std::string GetCurLanguage();
};

}  // namespace Quillory
