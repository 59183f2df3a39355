#include "core/strings/WordSearch.h"

#include <bitset>

#include "core/CoreServices.h"
#include "core/strings/NoAllocStrings.h"
#include "core/strings/Utf16.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

/// Maximum length of a word in UTF-16 units. Longer words are ignored.
constexpr size_t kMaxWordLength = 256;

/// Punctuation, which is ignored both in the words and in the texts.
bool IsSkipped(char16_t unit) {
    static const auto skipped = [] {
        std::bitset<0x10000> units;
        for (const char16_t sign : u" !\"#$%&'()*+,-./:<=>?@\\^_`|~·‘“。《》！（），：；？￥") units.set(sign);
        return units.reset(0);
    }();
    return skipped[unit];
}

/// Converts a text to lower case and removes punctuation, so that words can be compared.
std::u16string Normalize(std::u16string units) {
    std::erase_if(units, IsSkipped);
    StringExtension::ToLowerNoAlloc(units);
    return units;
}

/// Replaces banned words, including any punctuation inside them, with '*'. For each unit that isn't punctuation,
/// `longest` contains the length of the longest word ending there. Returns whether anything was replaced.
bool MaskUnits(std::u16string& units, const std::vector<uint16_t>& longest) {
    bool masked = false, rightMasked = false;
    int cover = 0;
    size_t letter = longest.size(), right = units.size();
    for (size_t position = units.size(); letter > 0;) {
        if (IsSkipped(units[--position])) continue;
        // Number of letters that are still to be masked: this one and those to its left.
        cover = std::max<int>(cover - 1, longest[--letter]);
        if (cover > 0) {
            std::fill(units.begin() + position, units.begin() + (rightMasked ? right : position + 1), u'*');
            masked = true;
        }
        rightMasked = cover > 0;
        right = position;
    }
    return masked;
}

}  // namespace

WordSearch& WordSearch::Instance() {
    return Runtime::State<WordSearch>();
}

bool WordSearch::bOpenCheckDirty() const {
    return Runtime::State<CoreServices>().loginIfInChina.CallOr(false);
}

void WordSearch::StartUp(const DirtyWordsList* text) {
    if (text) mKeyDict = text->keywords;
    BuildAcMation();
    if (!text) Debug::LogError("DirtyWords Text is Null.");
}

void WordSearch::BuildAcMation() {
    mAutomaton.emplace();
    for (const std::string& word : std::exchange(mKeyDict, {})) {
        const std::u16string units = ToUtf16(word);
        if (units.size() <= kMaxWordLength) mAutomaton->InsertLegalString(Normalize(units));
    }
    mAutomaton->InitFail();
}

std::optional<std::string> WordSearch::Mask(const std::string& str) const {
    if (!mAutomaton) {
        Debug::LogError("build ac mation fail");
        return std::nullopt;
    }
    std::u16string units = ToUtf16(str);
    std::vector<uint16_t> longest;
    mAutomaton->Query(Normalize(units), longest);
    if (!MaskUnits(units, longest)) return std::nullopt;
    return ToUtf8(units);
}

std::string WordSearch::Filter(const std::string& str, std::string_view) const {
    return bOpenCheckDirty() ? Mask(str).value_or(str) : str;
}

bool WordSearch::CheckDirty(const std::string& str) const {
    return bOpenCheckDirty() && Mask(str);
}

}  // namespace Quillory
