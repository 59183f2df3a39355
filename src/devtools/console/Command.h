#pragma once

#include <map>
#include <span>
#include <string>

#include "engine/scene/Component.h"

namespace Quillory::ConsoleCommands {

/// A method that takes a typed line. A class offers its own in a table.
struct Handler {
    std::string_view methodName;
    bool isStatic;
    void (*call)(Component* object, const std::string& line);
};
using Handlers = std::span<const Handler>;

struct CommandInfo {
    Handler method;
    std::string description;
    Ref<Component> inst;

    bool IsValid() const { return method.isStatic || inst; }
};

/// The handlers of the console, by name.
class Command {
public:
    /// Every line goes to the handler of this name.
    static constexpr const char* kInterpreter = "Commond";

    /// The first of a name stays. A method that the table lacks is left out without a word.
    void AddCommand(const std::string& cmd, const std::string& description, std::string_view methodName, Handlers type,
                    Component* inst = nullptr);
    void Execute(const std::string& line) const;

    /// The text's length when the character is not there.
    static size_t IndexOf(std::string_view text, char c, size_t start) {
        return std::min(text.find(c, start), text.size());
    }
    /// Which of the quotes, braces, brackets and parentheses it opens; -1 for none.
    static int CheckDelimiter(char c) { return static_cast<int>(std::string_view("\"{[(").find(c)); }
    static std::string_view Substring(std::string_view text, size_t start, size_t length) {
        return text.substr(std::min(start, text.size()), length);
    }

private:
    std::map<std::string, CommandInfo> commands;
};

}  // namespace Quillory::ConsoleCommands
