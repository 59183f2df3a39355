#pragma once

#include <map>
#include <span>
#include <string>

#include "engine/scene/Component.h"

namespace Quillory::ConsoleCommands {

/// A method that handles lines typed into the console. Each class lists its handlers in an array.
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

/// Maps command names to their handlers, and executes lines typed into the console.
class Command {
public:
    /// Name of the command whose handler receives every line typed into the console.
    static constexpr const char* kInterpreter = "Commond";

    /// Registers the method `methodName` from the list `type` as the handler of `cmd`. Does nothing if `cmd` already
    /// has a handler, or if the list doesn't contain the method.
    void AddCommand(const std::string& cmd, const std::string& description, std::string_view methodName, Handlers type,
                    Component* inst = nullptr);
    void Execute(const std::string& line) const;

    /// Returns the position of the first `c` at or after `start`, or the text's length if there is none.
    static size_t IndexOf(std::string_view text, char c, size_t start) {
        return std::min(text.find(c, start), text.size());
    }
    /// Returns 0 to 3 if `c` is an opening quote, brace, bracket or parenthesis, otherwise -1.
    static int CheckDelimiter(char c) { return static_cast<int>(std::string_view("\"{[(").find(c)); }
    static std::string_view Substring(std::string_view text, size_t start, size_t length) {
        return text.substr(std::min(start, text.size()), length);
    }

private:
    std::map<std::string, CommandInfo> commands;
};

}  // namespace Quillory::ConsoleCommands
