#pragma once

#include <map>
#include <string>

#include "core/managers/IManager.h"

namespace Quillory {

/// Clears the preferences, except for the keys that are listed in a file of the program's `Resources`. Not used by the
/// game.
class PlayerPrefsManager final : public IManager {
public:
    /// Reads the list of preferences that `ClearPrefsExceptRetain` keeps. Each line is "key:type", where the type is
    /// "int", "float" or "string".
    bool Init() override;
    void Terminate() override { retainKeys.clear(); }

    void ClearPrefsExceptRetain();

private:
    static constexpr const char* ResourceListFile = "CoverRetainPrefKeys";

    std::map<std::string, std::string> retainKeys;
};

}  // namespace Quillory
