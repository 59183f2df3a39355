#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Reads and writes files and text assets as a whole. A failed write is an error line and leaves the old file.
namespace Quillory::Util {

/// Throws `Error` when there is no such file.
std::string ReadAllBytes(const std::string& file);
bool WriteAllBytes(const std::string& file, std::string_view bytes);

/// UTF-8, or the encoding that a mark at the start names. Empty without a file; an unreadable one throws `Error`.
std::string ReadAllText(const std::string& file);
/// The lines of the text; none without a file.
std::optional<std::vector<std::string>> ReadAllTextList(const std::string& file);
/// With the mark for UTF-8 at the start.
bool WriteAllText(const std::string& file, std::string_view data);

// The bytes of a text asset. Both throw `Error` for a missing one.

std::string ProfileLoadBytes(const std::string& file);
std::string LoadByteFile(const std::string& path);

}  // namespace Quillory::Util
