#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/math/Vector.h"

namespace Quillory {

/// One line of a model file: a command, its arguments in a fixed order, then options (`flat`, `rot=0,90,0`) in any
/// order. The functions throw `Error`, with the position of the line, if it is invalid.
class ModelLine {
public:
    ModelLine(std::string place, std::vector<std::string> words) : mPlace(std::move(place)), mWords(std::move(words)) {}

    /// Splits a text into lines, without comments and empty lines. `file` is named in errors; it is empty for the file
    /// that is being packed.
    static std::vector<ModelLine> Split(std::string_view text, const std::string& file);

    const std::string& Command() const { return mWords.front(); }
    bool AtEnd() const { return mNext == mWords.size(); }
    std::string Word(const char* what);
    float Number(const char* what) { return ToNumber(Word(what)); }
    Vector3 Vector(const char* what) { return {Number(what), Number(what), Number(what)}; }

    // The following functions remove the option that they read from the line.
    bool Flag(std::string_view name) { return Option(name).has_value(); }
    std::optional<std::string> Option(std::string_view name);
    float NumberOption(std::string_view name, float defaultValue, float min, float max);
    int CountOption(std::string_view name, int defaultValue, int min, int max);
    Vector3 VectorOption(std::string_view name);
    /// Called after reading a line. Throws `Error` if part of it hasn't been read.
    void Finish() const;

    float ToNumber(std::string_view word) const;
    /// Returns the numbers between the separators. Throws `Error` if there are too few or too many.
    std::vector<float> ToNumbers(std::string_view word, char separator, size_t min, size_t max) const;
    [[noreturn]] void Fail(const std::string& reason) const;

private:
    std::string mPlace;
    std::vector<std::string> mWords;
    size_t mNext = 1;
};

}  // namespace Quillory
