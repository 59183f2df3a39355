#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Quillory {

/// A line of "AssetsPackRules.txt": bundles whose name starts with the prefix belong to the pack.
struct AssetPackRule {
    std::string prefix;
    std::string pack;
    /// Whether the pack was installed with the game; otherwise the store delivers it on request.
    bool installTime = true;

    /// Parses the rules, one per line: "PREFIX:PACK" or "PREFIX:PACK:MODE". Packs without a mode, or with the mode
    /// "InstallTime", were installed with the game. Skips lines without a pack. Deliberately doesn't trim whitespace:
    /// "InstallTime" followed by a carriage return counts as another mode.
    static std::vector<AssetPackRule> Parse(std::string_view text);
};

}  // namespace Quillory
