#pragma once

#include <string>
#include <unordered_map>
#include <vector>

namespace Quillory {

/// The texts of the update screen, which is shown before the game's own texts are available.
class VersionUpdateLocalizationConfig {
public:
    void Init();
    /// Loads the texts for a language. Returns false if a file is missing or malformed. `GetValue` then returns keys
    /// instead of texts.
    bool SetLanguage(const std::string& language);
    /// Returns the text for a key, or the key itself if there is none.
    std::string GetValue(const std::string& key, const std::string& file) const;
    void Release();

private:
    using Texts = std::unordered_map<std::string, std::string>;

    std::vector<std::string> lstFiles;
    std::unordered_map<std::string, Texts> dicContent;
};

}  // namespace Quillory
