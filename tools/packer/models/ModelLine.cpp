/*
 * Cuts a model's text into lines of words and lets a caller take each line apart. Split keeps only
 * rows that have words, so Command has one to return, and mNext starts just after it. Word moves
 * mNext forward, while the option functions search from there and erase what they find. Finish
 * rejects whatever is left.
 */
#include "ModelLine.h"

#include <algorithm>
#include <charconv>

#include "core/strings/StringFunctions.h"
#include "engine/base/Error.h"
#include "engine/base/Format.h"

namespace Quillory {

std::vector<ModelLine> ModelLine::Split(std::string_view text, const std::string& file) {
    constexpr std::string_view kSpaces = " \t\r";
    constexpr size_t kMaxLength = 1000;
    std::vector<ModelLine> lines;
    int number = 0;
    for (std::string_view row : SplitFields(text, '\n')) {
        // Counts the row before it can be dropped, so comment rows don't shift the numbers of
        // later ones.
        const std::string location = Format(file.empty() ? "line {0}" : "line {0} of {1}", ++number, file);
        row = row.substr(0, row.find("//"));
        if (row.size() > kMaxLength) throw Error(location + ": the line is too long");
        std::vector<std::string> words;
        for (size_t at = row.find_first_not_of(kSpaces); at != row.npos; at = row.find_first_not_of(kSpaces, at)) {
            // If no space follows, substr cuts the count at the end of the row, so the last word
            // needs no special case.
            at += words.emplace_back(row.substr(at, row.find_first_of(kSpaces, at) - at)).size();
        }
        if (!words.empty()) lines.emplace_back(location, std::move(words));
    }
    return lines;
}

std::string ModelLine::Word(const char* what) {
    if (AtEnd()) Fail(Format("{0} is missing", what));
    return mWords[mNext++];
}

std::optional<std::string> ModelLine::Option(std::string_view name) {
    for (auto word = mWords.begin() + mNext; word != mWords.end(); ++word) {
        // The name must fill the word or end at "=": "rot" matches "rot=0,90,0" but not
        // "rotate=1".
        if (!word->starts_with(name) || (word->size() > name.size() && (*word)[name.size()] != '=')) continue;
        // For "flat", the index is limited to the size 4, which gives an empty value instead of an
        // exception.
        std::string value = word->substr(std::min(word->size(), name.size() + 1));
        // Only the first match goes. A repeated option stays behind and makes Finish throw.
        mWords.erase(word);
        return value;
    }
    return std::nullopt;
}

float ModelLine::NumberOption(std::string_view name, float defaultValue, float min, float max) {
    const std::optional<std::string> text = Option(name);
    // The default isn't checked against the range.
    if (!text) return defaultValue;
    const float value = ToNumber(*text);
    if (value < min || value > max) Fail(Format("{0} must be from {1} to {2}", name, min, max));
    return value;
}

int ModelLine::CountOption(std::string_view name, int defaultValue, int min, int max) {
    const float value = NumberOption(name, defaultValue, min, max);
    if (value != std::floor(value)) Fail(Format("{0} must be a whole number", name));
    return int(value);
}

Vector3 ModelLine::VectorOption(std::string_view name) {
    const std::optional<std::string> text = Option(name);
    if (!text) return {};
    const std::vector<float> numbers = ToNumbers(*text, ',', 3, 3);
    return {numbers[0], numbers[1], numbers[2]};
}

void ModelLine::Finish() const {
    if (!AtEnd()) Fail(Format("{0} has no option \"{1}\"", Command(), mWords[mNext]));
}

float ModelLine::ToNumber(std::string_view word) const {
    float value = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
    // Refuses text after the number, as in "5m". The negated comparison also catches NaN.
    if (error != std::errc() || end != word.data() + word.size() || !(std::abs(value) <= 10000)) {
        Fail(Format("\"{0}\" is not a number from -10000 to 10000", word));
    }
    return value;
}

std::vector<float> ModelLine::ToNumbers(std::string_view word, char separator, size_t min, size_t max) const {
    std::vector<float> numbers;
    for (const std::string_view piece : SplitFields(word, separator)) numbers.push_back(ToNumber(piece));
    if (numbers.size() < min || numbers.size() > max) Fail(Format("\"{0}\" must consist of {1} numbers", word, max));
    return numbers;
}

void ModelLine::Fail(const std::string& reason) const {
    throw Error(mLocation + ": " + reason);
}

}  // namespace Quillory
