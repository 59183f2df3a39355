#pragma once

#include <string>
#include <string_view>

/// Writes the log to the standard error stream.
namespace Quillory::Console {

/// Returns the text with control characters escaped, except for line feeds and tabs. This keeps logged text from
/// controlling the terminal.
std::string Plain(std::string_view text);
/// Escapes control characters like `Plain`. Also converts colour tags to terminal colours or, if `colours` is false,
/// removes the tags.
std::string Render(std::string_view text, bool colours);
void Write(std::string_view text);
/// Returns whether standard output goes to the same terminal, pipe or file as standard error.
bool SharesStandardOutput();

}  // namespace Quillory::Console
