#pragma once

#include <functional>
#include <span>
#include <string>
#include <vector>

#include "core/strings/ParseNumber.h"

namespace Quillory::Gm {

/// Ends a command at a word that it cannot take.
struct BadWord {
    std::string word;
};

/// A typed line, trimmed and in lower case. Its words count from 1, which is the command.
class Line {
public:
    explicit Line(std::string_view typed);

    const std::string& Whole() const { return mText; }
    size_t Count() const { return mWords.size(); }
    bool Has(size_t word) const { return word <= Count(); }
    const std::string& Text(size_t word) const { return mWords.at(word - 1); }

    /// Throw `BadWord` for what is no such number.
    template <class Number>
    static Number Parse(std::string_view word) {
        std::optional<Number> number;
        if constexpr (std::is_floating_point_v<Number>) {
            number = ParseDecimal<Number>(word);
        } else {
            number = ParseInteger<Number>(word);
        }
        if (!number) throw BadWord{std::string(word)};
        return *number;
    }
    int32_t Integer(size_t word) const { return Parse<int32_t>(Text(word)); }
    float Fraction(size_t word) const { return Parse<float>(Text(word)); }

    /// The words from this one on into the fields, as far as there are any.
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

/// How many words a line needs, with the command itself.
struct Words {
    size_t least, most;
};
constexpr Words AtLeast(size_t count) {
    return {count, SIZE_MAX};
}
constexpr Words Exactly(size_t count) {
    return {count, count};
}

struct GmCommand {
    std::string_view name;
    Words words;
    std::function<void(const Line&)> action;

    /// With other than its count of words it only says so.
    void Run(const Line& line) const;
};

/// Those that change something here, and those that send a message.
std::span<const GmCommand> LocalCommands();
std::span<const GmCommand> MessageCommands();
/// A line that names no command is the servers' matter.
void PassOn(const Line& line);
void SendBattleCommand(const std::string& command, int32_t param1 = 0);
void SendAllMap(bool isOpen);

/// Runs the command with the longest name that begins the line.
void Interpret(std::string_view typed);
int64_t LocalPlayerId();

}  // namespace Quillory::Gm
