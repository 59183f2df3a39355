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

/// Returns whether a unit is ignored, both in the words and in the texts.
bool IsPunctuation(char16_t unit) {
    static const auto skipped = [] {
        constexpr std::u16string_view kPunctuation = u" !\"#$%&'()*+,-./:<=>?@\\^_`|~·‘“。《》！（），：；？￥";
        std::bitset<0x10000> units;
        for (const char16_t sign : kPunctuation) units.set(sign);
        return units;
    }();
    return skipped[unit];
}

/// Converts a text to lower case and removes punctuation, so that words can be compared.
std::u16string Normalize(std::u16string units) {
    std::erase_if(units, IsPunctuation);
    StringExtension::ToLowerNoAlloc(units);
    return units;
}

/// Replaces banned words with '*', including any punctuation inside them and between two of them. For each letter,
/// which is any unit that isn't punctuation, `longest` contains the length of the longest word that ends there. Returns
/// whether anything was replaced.
bool MaskUnits(std::u16string& units, const std::vector<uint16_t>& longest) {
    // Go from right to left, because `longest` refers to the ends of the words. A single pass is enough: listing the
    // letters to mask first would make this slower.
    bool anyMasked = false;
    int lettersToMask = 0;  // Number of letters that are still to be masked: the current one and those to its left.
    size_t letter = longest.size();  // Index of the current letter in `longest`.
    size_t nextPosition = 0;         // Position in `units` of the letter to the right of the current one.
    for (size_t i = units.size(); i-- > 0;) {
        if (IsPunctuation(units[i])) continue;
        --letter;
        const bool isNextMasked = lettersToMask > 0;
        // Go on masking the word to the right, unless a word that ends here begins further to the left.
        lettersToMask = std::max<int>(lettersToMask - 1, longest[letter]);
        if (lettersToMask > 0) {
            // If the next letter is masked, too, also mask the punctuation between the two.
            const size_t end = isNextMasked ? nextPosition : i + 1;
            std::fill(units.begin() + i, units.begin() + end, u'*');
            anyMasked = true;
        }
        nextPosition = i;
    }
    return anyMasked;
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
    const bool isStarted = mAutomaton.has_value();
    if (!isStarted) {
        Debug::LogError("build ac mation fail");
        return std::nullopt;
    }
    std::u16string units = ToUtf16(str);
    // For each letter of the text: the length of the longest banned word that ends there, or 0. Both `Normalize` and
    // `MaskUnits` skip punctuation, so their letters match.
    std::vector<uint16_t> longest;
    mAutomaton->Query(Normalize(units), longest);
    const bool anyMasked = MaskUnits(units, longest);
    return anyMasked ? std::optional(ToUtf8(units)) : std::nullopt;
}

std::string WordSearch::Filter(const std::string& str, std::string_view) const {
    return bOpenCheckDirty() ? Mask(str).value_or(str) : str;
}

bool WordSearch::CheckDirty(const std::string& str) const {
    return bOpenCheckDirty() && Mask(str);
}

}  // namespace Quillory
