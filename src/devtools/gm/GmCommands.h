#pragma once

#include <functional>
#include <span>
#include <string>
#include <vector>

#include "core/strings/ParseNumber.h"

namespace Quillory::Gm {

/// Thrown if a word of a command isn't a valid number.
struct InvalidNumber {
    std::string word;
};

/// A line typed into the console, trimmed and in lower case. Word 1 is the command, word 2 its first argument.
class Line {
public:
    explicit Line(std::string_view typed);

    const std::string& FullText() const { return mText; }
    size_t Count() const { return mWords.size(); }
    bool Has(size_t word) const { return word <= Count(); }
    const std::string& Text(size_t word) const { return mWords.at(word - 1); }

    /// `Parse`, `Integer` and `Decimal` throw `InvalidNumber` if the word isn't a valid number.
    template <class Number>
    static Number Parse(std::string_view word) {
        std::optional<Number> number;
        if constexpr (std::is_floating_point_v<Number>) {
            number = ParseDecimal<Number>(word);
        } else {
            number = ParseInteger<Number>(word);
        }
        if (!number) throw InvalidNumber{std::string(word)};
        return *number;
    }
    int32_t Integer(size_t word) const { return Parse<int32_t>(Text(word)); }
    float Decimal(size_t word) const { return Parse<float>(Text(word)); }

    /// Parses words into the fields, starting with word number `word`. If there are too few words, the remaining fields
    /// stay unchanged.
    template <class... Fields>
    void Read(size_t word, Fields&... fields) const {
        (ReadOne(word++, fields), ...);
    }

private:
    void ReadOne(size_t word, std::string& field) const {
        if (Has(word)) field = Text(word);
    }
    template <class Number>
    void ReadOne(size_t word, Number& field) const {
        if (Has(word)) field = Parse<Number>(Text(word));
    }

    std::string mText;
    std::vector<std::string> mWords;
};

/// Minimum and maximum number of words in a line, including the command.
struct WordCountRange {
    size_t min, max;
};
constexpr WordCountRange MinWords(size_t count) {
    return {count, SIZE_MAX};
}
/// The line must have exactly this number of words.
constexpr WordCountRange Words(size_t count) {
    return {count, count};
}

/// A game master (GM) command, typed into the debug console.
struct GmCommand {
    std::string_view name;
    WordCountRange words;
    std::function<void(const Line&)> action;

    /// Runs the action, or logs a warning if the line has the wrong number of words.
    void Run(const Line& line) const;
};

/// Returns the commands that take effect on this client. Some of them also send a message.
std::span<const GmCommand> LocalCommands();
/// Returns the commands that only send a message to a server.
std::span<const GmCommand> MessageCommands();
/// Sends an unknown command to the battle server during a battle, otherwise to the lobby server. "time" and "atime"
/// always go to the lobby server.
void SendToServer(const Line& line);
void SendBattleCommand(const std::string& command, int32_t param1 = 0);
void SendAllMap(bool isOpen);

/// Runs the command that the line starts with. If several match, runs the one with the longest name.
void Interpret(std::string_view typed);
int64_t LocalPlayerId();

}  // namespace Quillory::Gm
