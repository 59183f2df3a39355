#include "assets/AssetPackRules.h"

namespace Quillory {

namespace {

std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> pieces;
    for (size_t start = 0; start <= text.size();) {
        const size_t end = std::min(text.find(separator, start), text.size());
        pieces.push_back(text.substr(start, end - start));
        start = end + 1;
    }
    return pieces;
}

}  // namespace

std::vector<AssetPackRule> AssetPackRule::Parse(std::string_view text) {
    std::vector<AssetPackRule> rules;
    for (const std::string_view line : Split(text, '\n')) {
        const auto fields = Split(line, ':');
        if (fields.size() < 2) continue;
        const bool installTime = fields.size() == 2 || fields[2] == "InstallTime";
        rules.push_back({std::string(fields[0]), std::string(fields[1]), installTime});
    }
    return rules;
}

}  // namespace Quillory
