#pragma once

#include <string>
#include <unordered_map>
#include <vector>

namespace Quillory {

/// The texts of the update screen, which is there before the game's own.
class VersionUpdateLocalizationConfig {
public:
    void Init();
    /// Reads the texts of a language. False when a file of it is missing or broken; the keys are shown then.
    bool SetLanguage(const std::string& language);
    /// The text of a key; the key itself when there is no text for it.
    std::string GetValue(const std::string& key, const std::string& file) const;
    void Release();

private:
    using Texts = std::unordered_map<std::string, std::string>;

    std::vector<std::string> lstFiles;
    std::unordered_map<std::string, Texts> dicContent;
};

}  // namespace Quillory
