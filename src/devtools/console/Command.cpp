/*
 * Keeps the console's commands by name and passes typed lines on. `Execute` doesn't look for a
 * command in the line: the handler registered as `kInterpreter` gets the whole text.
 */
#include "devtools/console/Command.h"

#include "engine/base/Debug.h"

namespace Quillory::ConsoleCommands {

void Command::AddCommand(const std::string& cmd, const std::string& description, std::string_view methodName,
                         Handlers type, Component* inst) {
    const auto method = std::ranges::find(type, methodName, &Handler::methodName);
    if (method == type.end()) return;
    if (!inst && !method->isStatic) return Debug::LogError("The command : {0} not a static method", cmd);
    commands.try_emplace(cmd, CommandInfo{*method, description, inst});
}

void Command::Execute(const std::string& line) const {
    const auto found = commands.find(kInterpreter);
    if (line.empty() || found == commands.end() || !found->second.IsValid()) return;
    // `IsValid` requires a component unless the method is static, so only static handlers can
    // receive a null object here.
    found->second.method.call(found->second.inst.Get(), line);
}

}  // namespace Quillory::ConsoleCommands
