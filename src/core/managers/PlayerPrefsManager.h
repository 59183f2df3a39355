#pragma once

#include <map>
#include <string>

#include "core/managers/IManager.h"

namespace Quillory {

/// Clears the player's settings, except those that a text of the installation lists. Nothing in the game
/// clears them.
class PlayerPrefsManager final : public IManager {
public:
    /// Reads the list of the settings that stay: a line "key:type" each, the type "int", "float" or "string".
    bool Init() override;
    void Terminate() override { retainKeys.clear(); }

    void ClearPrefsExceptRetain();

private:
    static constexpr const char* ResourceListFile = "CoverRetainPrefKeys";

    std::map<std::string, std::string> retainKeys;
};

}  // namespace Quillory
