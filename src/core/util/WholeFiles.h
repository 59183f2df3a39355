#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Reads and writes files and text assets as a whole. A failed write is an error line and leaves the old file.
namespace Quillory {

/// The bytes of a file. Throws `Error` when there is no such file.
std::string ReadAllBytes(const std::string& file);
bool WriteAllBytes(const std::string& file, std::string_view bytes);

/// A file's text, in UTF-8 or as a mark at its start says. Empty without a file; an unreadable one throws `Error`.
std::string ReadAllText(const std::string& file);
/// The lines of a file's text; none without a file.
std::optional<std::vector<std::string>> ReadAllTextList(const std::string& file);
/// Writes a text, with the mark for UTF-8 at the start.
bool WriteAllText(const std::string& file, std::string_view data);

// The bytes of a text asset. Both throw `Error` for a missing one.

std::string ProfileLoadBytes(const std::string& file);
std::string LoadByteFile(const std::string& path);

}  // namespace Quillory
