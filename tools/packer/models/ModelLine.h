#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/math/Vector.h"

namespace Quillory {

/// A line of a model file: a command, arguments in a fixed order, and options (`flat`, `rot=0,90,0`) in any order. All
/// functions throw `Error` with the line's position if the line is invalid.
class ModelLine {
public:
    ModelLine(std::string location, std::vector<std::string> words)
        : mLocation(std::move(location)), mWords(std::move(words)) {}

    /// Splits the text of a model file into lines, and drops comments and empty lines. `file` is the name for error
    /// messages. It is empty for the file that is being packed.
    static std::vector<ModelLine> Split(std::string_view text, const std::string& file);

    const std::string& Command() const { return mWords.front(); }
    bool AtEnd() const { return mNext == mWords.size(); }
    std::string Word(const char* what);
    float Number(const char* what) { return ToNumber(Word(what)); }
    Vector3 Vector(const char* what) { return {Number(what), Number(what), Number(what)}; }

    // These functions read an option and remove it from the line.
    bool Flag(std::string_view name) { return Option(name).has_value(); }
    std::optional<std::string> Option(std::string_view name);
    float NumberOption(std::string_view name, float defaultValue, float min, float max);
    int CountOption(std::string_view name, int defaultValue, int min, int max);
    Vector3 VectorOption(std::string_view name);
    /// Must be called after reading a line. Throws `Error` if part of the line hasn't been read.
    void Finish() const;

    float ToNumber(std::string_view word) const;
    /// Splits the word at the separators and returns the numbers. Throws `Error` if there are fewer than `min` or more
    /// than `max`.
    std::vector<float> ToNumbers(std::string_view word, char separator, size_t min, size_t max) const;
    [[noreturn]] void Fail(const std::string& reason) const;

private:
    std::string mLocation;
    std::vector<std::string> mWords;
    size_t mNext = 1;
};

}  // namespace Quillory
