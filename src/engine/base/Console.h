#pragma once

#include <string>
#include <string_view>

/// Where the log shows: the standard error stream.
namespace Quillory::Console {

/// The text with its control characters made visible, but for line feeds and tabs: whoever wrote it has no power over
/// the terminal.
std::string Plain(std::string_view text);
/// The same, with its colour tags as a terminal's colours, or without them.
std::string Render(std::string_view text, bool colours);
void Write(std::string_view text);
/// Whether the standard output goes to the same terminal, pipe or file.
bool SharesStandardOutput();

}  // namespace Quillory::Console
