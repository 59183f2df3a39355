#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Quillory {

/// A line of "AssetsPackRules.txt": every bundle whose name starts with the prefix belongs to the pack.
struct AssetPackRule {
    std::string prefix;
    std::string pack;
    /// Whether the pack was installed with the game; otherwise the store delivers it on request.
    bool installTime = true;

    /// Lines without a pack are left out. Nothing is trimmed: "InstallTime" before a carriage return is another mode.
    static std::vector<AssetPackRule> Parse(std::string_view text);
};

}  // namespace Quillory
