/*
 * Turns the rule text into a list in line order, splitting first into lines and then at colons.
 */
#include "assets/AssetPackRules.h"

#include "core/strings/StringFunctions.h"

namespace Quillory {

std::vector<AssetPackRule> AssetPackRule::Parse(std::string_view text) {
    std::vector<AssetPackRule> rules;
    for (const std::string_view line : SplitFields(text, '\n')) {
        const auto fields = SplitFields(line, ':');
        if (fields.size() < 2) continue;
        // The size is checked first, because `fields[2]` doesn't exist for a line like "ui:base".
        const bool installTime = fields.size() == 2 || fields[2] == "InstallTime";
        rules.push_back({std::string(fields[0]), std::string(fields[1]), installTime});
    }
    return rules;
}

}  // namespace Quillory
